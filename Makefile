# The front door. Every target first installs the Debian packages that are missing.
#
#   make                  builds everything; the finished install directory is build/install
#   make demo             checks the described sample databases and writes their reports
#   make test             runs all tests
#   make test-sanitized   the same, built with the address and undefined-behaviour sanitizers
#   make bench            prints the benchmarks' ratios
#   make install PREFIX=/opt/hostready

PREFIX ?= /opt/hostready
# The owners of databases use what is built, also when the caller keeps his new files to himself.
CMAKE = umask 022; cmake
AS_ROOT = $(shell [ "$$(id -u)" = 0 ] || echo sudo)
PACKAGES = cmake g++ ninja-build libc-dev-bin libgmock-dev libgtest-dev libpython3.11-dev python3

.PHONY: all demo test test-sanitized bench install packages clean
.DEFAULT_GOAL := all

all: build/release/build.ninja
	@$(CMAKE) --build build/release
	@$(CMAKE) --install build/release --prefix build/install >/dev/null

# Needs root for a private host with users and disks of its own; the machine stays as it is. Builds
# the program and what plays the host, but no tests.
demo: build/release/build.ninja
	@$(CMAKE) --build build/release --target installed
	@$(AS_ROOT) sample/private-host kv7prd:1500 oracle:1600:oinstall,dba \
		grid:1601:oinstall,asmadmin -- sample/demo build/release build/demo

test: all
	@ctest --test-dir build/release --output-on-failure --parallel $$(nproc) --timeout 1800

test-sanitized: build/sanitized/build.ninja
	@$(CMAKE) --build build/sanitized
	@ctest --test-dir build/sanitized --output-on-failure --parallel $$(nproc) --timeout 1800

bench: PACKAGES += libxml2-dev
bench: all
	@$(CMAKE) --build build/release --target bench

install: build/release/build.ninja
	@$(CMAKE) --build build/release --target installed
	@umask 022; \
	mkdir -p "$(PREFIX)" 2>/dev/null && [ -w "$(PREFIX)" ] && as_root= || as_root=$(AS_ROOT); \
	$$as_root mkdir -p "$(PREFIX)" && \
	$$as_root cp -dR --preserve=mode --remove-destination build/release/install/. "$(PREFIX)"

build/release/build.ninja: | packages
	@$(CMAKE) -S . -B build/release -G Ninja -DCMAKE_BUILD_TYPE=RelWithDebInfo

build/sanitized/build.ninja: | packages
	@$(CMAKE) -S . -B build/sanitized -G Ninja -DCMAKE_BUILD_TYPE=Debug -DHOSTREADY_SANITIZE=ON

packages:
	@tools/install-packages $(PACKAGES)

# The reports of a demo belong to root and to the sample's users.
clean:
	@rm -rf build 2>/dev/null || $(AS_ROOT) rm -rf build
