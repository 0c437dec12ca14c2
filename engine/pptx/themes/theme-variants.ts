// The variants that a theme file holds beside its theme: other colors, and often other backgrounds. Each lies in a folder
// of its own, which is built like the file itself.

import { parseXmlText } from '#core/xml/parse.ts';
import { readThemeFamily } from '#drawing/theme/theme-family.ts';
import { readThemeScheme, type ThemeScheme } from '#drawing/theme/theme-scheme.ts';
import type { PartMap } from '#pptx/stored/package/part-map.ts';
import { getPartXml, setPartXml } from '#pptx/stored/package/part-map.ts';
import { writePackage } from '#pptx/stored/package/write-package.ts';
import { openThemeArchive, type ThemeArchive } from './theme-archive.ts';

export interface ThemeVariant extends ThemeScheme {
  /** From 0, the theme itself. */
  readonly variant: number;
  /** A theme file with nothing else. */
  readonly file: Uint8Array;
}

export interface ThemeVariants {
  /** The id by which presentations name the theme. */
  readonly family: string;
  readonly variants: readonly ThemeVariant[];
}

const folder = /^\/themeVariants\/variant(\d+)(?=\/)/i;
const contentTypes = '/[Content_Types].xml';

/** Nothing for a file with a single look, or one whose theme belongs to no family. */
export function themeVariants(file: Uint8Array): ThemeVariants | undefined {
  const archive = openThemeArchive(file);
  const family = familyOf(archive)?.id;
  const numbers = new Set([...archive.parts.keys()].flatMap(path => folder.exec(path)?.[1] ?? []));
  if (!family || numbers.size === 0) return undefined;
  const others = [...numbers].flatMap((number): readonly ThemeVariant[] => {
    try {
      return [variantOf(writePackage(ownParts(archive.parts, number)), Number(number))];
    } catch {
      // One that can't be read isn't offered.
      return [];
    }
  });
  const variants = [variantOf(file, 0), ...others].toSorted((a, b) => a.variant - b.variant);
  return { family, variants };
}

function variantOf(file: Uint8Array, usual: number): ThemeVariant {
  const archive = openThemeArchive(file);
  return { ...readThemeScheme(themeIn(archive)), variant: familyOf(archive)?.variant ?? usual, file };
}

const themeIn = ({ parts, themePath }: ThemeArchive) => parseXmlText(getPartXml(parts, themePath)!);
const familyOf = (archive: ThemeArchive) => readThemeFamily(themeIn(archive));

/** What lies in a variant's folder, as if that were a file. */
function ownParts(parts: PartMap, number: string): PartMap {
  const own: PartMap = new Map();
  const start = `/themeVariants/variant${number}`.toLowerCase();
  const isOwn = (path: string) => path.toLowerCase().startsWith(`${start}/`);
  const types = getPartXml(parts, contentTypes)!;
  const listed = types.replace(
    /<(?:[\w-]+:)?Override\b[^>]*?PartName="([^"]*)"[^>]*\/>/g,
    (override, path: string) => (isOwn(path) ? override.replace(path, path.slice(start.length)) : ''),
  );
  setPartXml(own, contentTypes, listed);
  for (const path of parts.keys()) if (isOwn(path)) own.set(path.slice(start.length), parts.get(path)!);
  return own;
}
