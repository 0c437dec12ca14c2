// The theme of a document as its drawings use it.
import { remembered } from '#core/lists/remembered.ts';
import type { OfficePackage } from '#core/package/office-package.ts';
import type { XmlNode } from '#core/xml/node.ts';
import { type FormatScheme, readFormatScheme } from '#drawing/theme/format-scheme.ts';
import { readThemeScheme, type ThemeColors } from '#drawing/theme/theme-scheme.ts';

export interface PictureTheme {
  readonly colors: ThemeColors;
  readonly formats: FormatScheme;
}

const themeOf = (root: XmlNode | undefined): PictureTheme => ({
  colors: readThemeScheme(root).colors,
  formats: readFormatScheme(root),
});
const themeIn = remembered((root: XmlNode) => themeOf(root));
let defaultTheme: PictureTheme | undefined;

/** The theme that a document's drawings are painted with; one record for each theme part. */
export function pictureTheme(pkg: OfficePackage): PictureTheme {
  const document = pkg.related('', 'officeDocument') ?? 'word/document.xml';
  const part = pkg.related(document, 'theme');
  if (part === undefined || !pkg.has(part)) return (defaultTheme ??= themeOf(undefined));
  return themeIn(pkg.xml(part));
}
