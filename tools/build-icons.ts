// Fills the pages' icon table with just the icons that their sources name, so that an editor gets an icon by
// writing its name. They are drawings and no components: a page starts sooner without the code of hundreds.
import { readdirSync, readFileSync } from 'node:fs';
import { join } from 'node:path';
import type { Plugin } from 'esbuild';
import type { IconDrawing, IconDrawings } from '#pages/shared/icons/icon-table.ts';
import { interfaceLanguages } from '#shared/language/interface-language.ts';
import { root } from './install.mjs';

const iconFolder = join(root, 'node_modules/@fluentui/react-icons/lib/atoms/svg');

/** An esbuild plugin that fills `icon-table.ts`; `files` are the sources in which names are looked for. */
export function pageIcons(files: readonly string[]): Plugin {
  return {
    name: 'page-icons',
    setup(build) {
      build.onLoad({ filter: /[\\/]icon-table\.ts$/ }, () => {
        const named = quotedNames(files);
        const ofLanguages = interfaceLanguages.map(language => [language, iconsOf(named, `_${language}`)]);
        return {
          contents: [
            `import { pageLanguage } from '#bridge/page-texts.ts';`,
            `const ofLanguages = ${JSON.stringify(Object.fromEntries(ofLanguages))};`,
            `export const icons = { ...${JSON.stringify(iconsOf(named))}, ...ofLanguages[pageLanguage] };`,
          ].join('\n'),
          loader: 'js',
        };
      });
    },
  };
}

function quotedNames(files: readonly string[]): ReadonlySet<string> {
  return new Set(
    files.flatMap(file => readFileSync(join(root, file), 'utf8').match(/(?<=['"])[A-Z]\w+(?=['"])/g) ?? []),
  );
}

/**
 * A name such as `PinFilled` asks for the filled drawing. Few icons are drawn for a `language`: those that show a letter,
 * such as the F of bold text in German (`text-bold_de.js`).
 */
function iconsOf(names: ReadonlySet<string>, language = ''): Readonly<Record<string, IconDrawings>> {
  const ending = `${language}.js`;
  const found = readdirSync(iconFolder)
    .filter(file => file.endsWith(ending))
    .flatMap(file =>
      ['Regular', 'Filled'].flatMap((style): [string, IconDrawings][] => {
        const icon = iconName(file.slice(0, -ending.length));
        const name = style === 'Filled' ? `${icon}Filled` : icon;
        if (!names.has(name)) return [];
        const source = readFileSync(join(iconFolder, file), 'utf8');
        const drawings = drawingsOf(source, icon, `${style}${language}`);
        return drawings ? [[name, drawings]] : [];
      }),
    );
  return Object.fromEntries(found);
}

/** `text-bold.js` holds the icon `TextBold`. */
function iconName(file: string): string {
  return file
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
