# The two commands of this repository, `make run` and `make test`, do all they
# need: install missing packages, configure, build, go.
.PHONY: run test sanitize bench configure
CMAKE_OPTIONS ?= $(if $(CI),-DWARNINGS_AS_ERRORS=ON)

configure:
	@scripts/install-deps
	@cmake --preset release $(CMAKE_OPTIONS) --log-level=WARNING

run: configure
	@cmake --build --preset release --target CfgdeskClient
	@scripts/run

test: configure
	@cmake --build --preset release
	@ctest --preset release --parallel $$(nproc)

# The tests with threads under the thread sanitizer; those that read outside
# bytes under the address and undefined-behaviour sanitizers.
sanitize:
	@scripts/install-deps
	@for kind in tsan asan; do \
		cmake --preset $$kind $(CMAKE_OPTIONS) --log-level=WARNING && \
		cmake --build --preset $$kind && scripts/unrandomized ctest --preset $$kind || exit 1; done

bench:
	@scripts/install-deps
	@cmake --preset release -DBUILD_BENCHMARKS=ON --log-level=WARNING
	@cmake --build --preset release --target bench
