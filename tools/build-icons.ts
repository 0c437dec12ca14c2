// Fills the pages' icon table with just the icons that their sources name, so that an editor gets an icon by
// writing its name. They are drawings and no components: a page starts sooner without the code of hundreds.
import { readdirSync, readFileSync } from 'node:fs';
import { join } from 'node:path';
import type { Plugin } from 'esbuild';
import type { IconDrawing, IconDrawings } from '#pages/shared/icons/icon-table.ts';
import { root } from './install.mjs';

const iconFolder = join(root, 'node_modules/@fluentui/react-icons/lib/atoms/svg');

/** An esbuild plugin that fills `icon-table.ts`; `files` are the sources in which names are looked for. */
export function pageIcons(files: readonly string[]): Plugin {
  return {
    name: 'page-icons',
    setup(build) {
      build.onLoad({ filter: /[\\/]icon-table\.ts$/ }, () => {
        const drawn = Object.fromEntries(drawnIcons(files));
        return { contents: `export const icons = ${JSON.stringify(drawn)};`, loader: 'js' };
      });
    },
  };
}

/** A name such as `PinFilled` asks for the filled drawing. */
function drawnIcons(files: readonly string[]): [string, IconDrawings][] {
  const quoted = new Set(
    files.flatMap(file => readFileSync(join(root, file), 'utf8').match(/(?<=['"])[A-Z]\w+(?=['"])/g) ?? []),
  );
  return readdirSync(iconFolder)
    .filter(file => file.endsWith('.js'))
    .flatMap(file =>
      ['Regular', 'Filled'].flatMap(style => {
        const icon = iconName(file);
        const name = style === 'Filled' ? `${icon}Filled` : icon;
        if (!quoted.has(name)) return [];
        const drawings = drawingsOf(readFileSync(join(iconFolder, file), 'utf8'), icon, style);
        return drawings ? [[name, drawings]] : [];
      }),
    );
}

/** `text-bold.js` holds the icon `TextBold`. */
function iconName(file: string): string {
  return file
    .slice(0, -'.js'.length)
    .split('-')
    .map(word => word.charAt(0).toUpperCase() + word.slice(1))
    .join('');
}

/** Not every icon is drawn in each size; nothing where there is none of one color. */
function drawingsOf(source: string, icon: string, style: string): IconDrawings | undefined {
  const drawn = (...sizes: number[]) =>
    sizes.map(size => drawing(source, `${icon}${size}${style}`, size)).find(Boolean);
  const small = drawn(20, 24, 16);
  return small && [small, drawn(24, 28, 32) ?? small];
}

function drawing(source: string, icon: string, size: number): IconDrawing | undefined {
  const found = new RegExp(`createFluentIcon\\('${icon}', "\\d+", (\\["[^\\]]*"\\])`).exec(source);
  return found ? [size, ...JSON.parse(found[1])] : undefined;
}
