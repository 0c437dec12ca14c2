// Fills the pages' icon table with just the icons that their sources name, so that an editor gets an icon by
// writing its name and the bundle doesn't carry the thousands of others.
import { readdirSync, readFileSync } from 'node:fs';
import { join } from 'node:path';
import type { Plugin } from 'esbuild';
import { root } from './install.mjs';

const iconFolder = join(root, 'node_modules/@fluentui/react-icons/lib/atoms/svg');

/** An esbuild plugin that replaces `icon-table.ts`; `files` are the sources in which names are looked for. */
export function pageIcons(files: readonly string[]): Plugin {
  return {
    name: 'page-icons',
    setup(build) {
      build.onLoad({ filter: /[\\/]icon-table\.ts$/ }, () => ({ contents: iconTable(files), loader: 'ts' }));
    },
  };
}

function iconTable(files: readonly string[]): string {
  const modules = new Map(
    readdirSync(iconFolder)
      .filter(file => file.endsWith('.js') && !file.includes('_'))
      .map(file => [iconName(file), file.slice(0, -'.js'.length)]),
  );
  const quoted = files.flatMap(
    file => readFileSync(join(root, file), 'utf8').match(/(?<=['"])[A-Z]\w+(?=['"])/g) ?? [],
  );
  const names = [...new Set(quoted)].filter(name => modules.has(name)).sort();
  const entries = names.flatMap(name => iconEntry(name, modules.get(name)!) ?? []);
  return [
    ...entries.map(({ load }) => load),
    `export const icons = {`,
    ...entries.map(({ entry }) => entry),
    '};',
  ].join('\n');
}

/** `text-bold.js` holds the icon `TextBold`. */
function iconName(file: string): string {
  return file
    .slice(0, -'.js'.length)
    .split('-')
    .map(word => word.charAt(0).toUpperCase() + word.slice(1))
    .join('');
}

/** Not every icon is drawn in each size. */
function iconEntry(
  name: string,
  module: string,
): { readonly load: string; readonly entry: string } | undefined {
  const source = readFileSync(join(iconFolder, `${module}.js`), 'utf8');
  const drawn = (...sizes: string[]) =>
    sizes.map(size => `${name}${size}`).find(icon => source.includes(`const ${icon} `));
  const small = drawn('20Regular', 'Regular', '24Regular', '20Color', 'Color');
  if (!small) return undefined;
  const large = drawn('24Regular', '28Regular', '32Regular') ?? small;
  const filled = drawn('20Filled', 'Filled') ?? small;
  const load = `import { ${[...new Set([small, large, filled])].join(', ')} } from '@fluentui/react-icons/svg/${module}';`;
  return { load, entry: `  ${name}: { small: ${small}, large: ${large}, filled: ${filled} },` };
}
