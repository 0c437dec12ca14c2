// The terms of all that ships: packages beside the application, packages bundled into it, and Node.js.
import { globSync, readdirSync, readFileSync } from 'node:fs';
import { dirname, join, relative } from 'node:path';
import { bundledPackages } from '#tools/build.ts';
import { ownNode, root } from '#tools/install.mjs';
import { neededPackages } from './needed-packages.ts';

interface Manifest {
  readonly name: string;
  readonly author?: string | { readonly name: string };
  readonly license?: string;
}

const modules = join(root, 'node_modules');
const manifestOf = (folder: string): Manifest =>
  JSON.parse(readFileSync(join(folder, 'package.json'), 'utf8'));
const termsFile = /^(?:licen[sc]e|copying|notice)/i;

/** Texts of licences whose packages only name them, or only refer to them. */
const terms = (name: string): string =>
  readFileSync(join(import.meta.dirname, 'terms', `${name}.txt`), 'utf8');

const introduction = `What Kestro contains beside its own code, and under which terms.

Dictionaries and libraries with compiled parts are folders of their own in "app/node_modules". Each can be replaced by
another version of the same form.`;

/** Fails for a package of which no terms are known. */
export function licences(): string {
  const folders = [...new Set([...neededPackages(), ...bundledPackages()])].sort();
  const parts = folders.map(folder => `${relative(modules, folder)}\n\n${termsOf(folder)}`);
  return [introduction, `Node.js\n\n${nodeTerms()}`, ...parts].join('\n\n\n');
}

/** Exported for its test. */
export function termsOf(folder: string): string {
  const { name, author, license } = manifestOf(folder);
  const own = textsIn(folder);
  // Its own file tells of the GNU licence without its text.
  if (/GNU General Public License/.test(own) && !/TERMS AND CONDITIONS/.test(own))
    return `${own}\n\n${terms('GPL-3.0')}`;
  if (own) return own;
  const sibling = siblingOf(name, license);
  if (sibling) return textsIn(sibling);
  if (license === 'ISC' || license === 'MIT') {
    const holder = typeof author === 'string' ? author : author?.name;
    if (holder) return `Copyright (c) ${holder}\n\n${terms(license)}`;
  }
  if (license === 'LGPL-3.0-or-later') {
    const notes = readFileSync(join(folder, 'README.md'), 'utf8');
    return [notes, terms('LGPL-3.0'), terms('GPL-3.0')].join('\n\n');
  }
  throw new Error(`No terms are known for ${name} (${license ?? 'no licence'}).`);
}

function textsIn(folder: string): string {
  const files = readdirSync(folder).filter(file => termsFile.test(file) && !file.endsWith('.json'));
  return files.map(file => readFileSync(join(folder, file), 'utf8')).join('\n\n');
}

/** A package of the same makers under the same terms that has them, such as `skia-canvas` for `@skia-canvas/linux-x64-glibc`. */
function siblingOf(name: string, license: string | undefined): string | undefined {
  const [scope, makers] = /^@([^/]+)/.exec(name) ?? [];
  if (!scope) return undefined;
  const packages = globSync([`${makers}/package.json`, `${scope}/*/package.json`], { cwd: modules }).sort();
  return packages
    .map(file => join(modules, dirname(file)))
    .find(folder => manifestOf(folder).license === license && textsIn(folder) !== '');
}

function nodeTerms(): string {
  const packageFolder = dirname(dirname(ownNode));
  const [file] = globSync(['LICENSE', 'node_modules/*/LICENSE'], { cwd: packageFolder });
  if (!file) throw new Error(`There is no licence of Node.js below ${packageFolder}.`);
  return readFileSync(join(packageFolder, file), 'utf8');
}
