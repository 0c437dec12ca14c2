// The packages that an installed application loads by itself, with all that they need.
import { cpSync, existsSync, readFileSync } from 'node:fs';
import { basename, dirname, join, relative } from 'node:path';
import { unbundledPackages } from '#tools/build.ts';
import { root } from '#tools/install.mjs';

interface Manifest {
  readonly dependencies?: Readonly<Record<string, string>>;
  readonly optionalDependencies?: Readonly<Record<string, string>>;
}

const modules = join(root, 'node_modules');
const manifestOf = (folder: string): Manifest =>
  JSON.parse(readFileSync(join(folder, 'package.json'), 'utf8'));

/** Folders of packages, each once. What is there for tests alone is left out. */
export function neededPackages(): readonly string[] {
  const own = Object.keys(manifestOf(root).dependencies ?? {});
  const isUnbundled = (name: string) =>
    unbundledPackages.some(
      each => each === name || (each.endsWith('*') && name.startsWith(each.slice(0, -1))),
    );
  const folders = new Set(own.filter(isUnbundled).map(name => join(modules, name)));
  // More join while they are walked through.
  for (const folder of folders) {
    const { dependencies, optionalDependencies } = manifestOf(folder);
    for (const name of Object.keys({ ...dependencies, ...optionalDependencies })) {
      const found = installedFor(folder, name);
      if (found) folders.add(found);
    }
  }
  return [...folders];
}

/** As Node.js looks for it; parts for other systems aren't there. */
function installedFor(folder: string, name: string): string | undefined {
  for (let place = folder; place.startsWith(modules); place = dirname(place)) {
    const found = join(basename(place) === 'node_modules' ? place : join(place, 'node_modules'), name);
    if (existsSync(join(found, 'package.json'))) return found;
  }
  return undefined;
}

/** What nobody reads in an installed application. Licences stay. */
const unneeded = /\.(?:map|md|markdown|ts|mts|cts|css|scss|woff)$|\/(?:test|tests|docs|example|examples)$/i;

export function copyNeededPackages(target: string): void {
  for (const folder of neededPackages()) {
    cpSync(folder, join(target, relative(modules, folder)), {
      recursive: true,
      // Packages below are packages of their own.
      filter: path => path === folder || (!unneeded.test(path) && basename(path) !== 'node_modules'),
    });
  }
}
