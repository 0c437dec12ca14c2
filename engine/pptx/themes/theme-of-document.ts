// The theme of a Word document or workbook as a theme file.
import { OfficePackage } from '#core/package/office-package.ts';
import type { FileContent } from '#core/zip/pieced-file.ts';
import { type ThemePicture, writeThmxTheme } from '#pptx/stored/package/theme-file.ts';

/** The bytes of the theme file, with the pictures that fill its shapes; nothing for a document without a theme. */
export function themeOfDocument(file: FileContent): Uint8Array | undefined {
  const source = new OfficePackage(file, undefined, { keepBytes: true });
  const main = source.related('', 'officeDocument');
  const theme = main && source.related(main, 'theme');
  if (!theme || !source.has(theme)) return undefined;
  const pictures = source
    .relationships(theme)
    .filter(({ external, target }) => !external && source.has(target))
    .map(
      ({ id, type, target }): ThemePicture => ({
        id,
        type,
        extension: /[^.]*$/.exec(target)![0],
        bytes: source.partPeek(target),
      }),
    );
  return writeThmxTheme(new TextDecoder().decode(source.partPeek(theme)), pictures);
}
