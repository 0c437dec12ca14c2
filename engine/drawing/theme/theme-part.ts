// The theme part of a Word document or workbook: made where there is none, or taken from another file.
import { setAttribute } from '#core/lossless/attributes.ts';
import { first } from '#core/lossless/find.ts';
import { copyPart } from '#core/package/copy-part.ts';
import { OfficePackage } from '#core/package/office-package.ts';
import { StagedParts } from '#core/package/staged-parts.ts';
import { UserFacingError } from '#types/errors.ts';
import { tr } from '#types/tr.ts';
import { usualTheme } from './usual-theme.ts';
import { type ThemeLook, writeThemeLook } from './write-theme.ts';

const type = 'application/vnd.openxmlformats-officedocument.theme+xml';

export interface ThemeChange extends ThemeLook {
  /** What the theme is called from now on. */
  readonly themeName?: string;
  /** A theme file, or any document whose theme is to be had as a whole. */
  readonly file?: Uint8Array;
}

/** Changes the theme of the document whose main part that is, and gives the part that holds it. */
export function changeThemePart(parts: StagedParts, main: string, change: ThemeChange): string {
  const theme = change.file ? takeTheme(parts, main, change.file) : ensureTheme(parts, main);
  const root = first(parts.write(theme))!;
  if (change.themeName !== undefined) setAttribute(root, 'name', change.themeName);
  writeThemeLook(root, change);
  return theme;
}

/** The part of the document's theme, which gets the usual one where there is none. */
export function ensureTheme(parts: StagedParts, main: string): string {
  return parts.related(main, 'theme') ?? addTheme(parts, main);
}

function addTheme(parts: StagedParts, main: string): string {
  const theme = parts.add(`${folderOf(main)}theme/theme1.xml`, usualTheme, type);
  parts.relate(main, 'theme', theme);
  return theme;
}

/** Its pictures come along; those of the earlier theme go. */
function takeTheme(parts: StagedParts, main: string, file: Uint8Array): string {
  const source = new StagedParts(openFile(file));
  const holder = source.related('', 'officeDocument');
  const theme = holder && source.related(holder, 'theme');
  if (!theme) throw new UserFacingError(tr('No theme was found in this file.'));
  const old = parts.relationships(main).filter(each => each.type.endsWith('/theme'));
  parts.unlink(main, new Set(old.map(({ id }) => id)));
  const folder = folderOf(main);
  const copy = copyPart(parts, source, theme, {
    nameOf: part => folder + (part === theme ? 'theme/theme1.xml' : `media/${part.split('/').at(-1)}`),
  });
  parts.relate(main, 'theme', copy);
  return copy;
}

function openFile(file: Uint8Array): OfficePackage {
  try {
    return new OfficePackage(file);
  } catch (error) {
    throw new UserFacingError(tr('No theme was found in this file.'), { cause: error });
  }
}

const folderOf = (main: string) => main.slice(0, main.lastIndexOf('/') + 1);
