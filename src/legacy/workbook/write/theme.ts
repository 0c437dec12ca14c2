// The theme of the new workbook: its own one, or the colors that workbooks had before the themes of today.
import { OfficePackage } from '#core/package/office-package.ts';

const colors: Readonly<Record<string, string>> = {
  dk2: '1F497D',
  lt2: 'EEECE1',
  accent1: '4F81BD',
  accent2: 'C0504D',
  accent3: '9BBB59',
  accent4: '8064A2',
  accent5: '4BACC6',
  accent6: 'F79646',
  hlink: '0000FF',
  folHlink: '800080',
};

/** `own` is a package with the theme, as newer programs store it; `usual` is the theme of new workbooks. */
export function themeMarkup(own: Uint8Array | undefined, usual: string): string {
  const stored = own && storedTheme(own);
  return (
    stored ??
    usual.replace(
      /<a:(\w+)><a:srgbClr val="[0-9A-F]{6}"\/>/g,
      (written, slot: string) =>
        `<a:${slot}>${written.slice(slot.length + 4).replace(/[0-9A-F]{6}/, colors[slot] ?? '$&')}`,
    )
  );
}

/** Pictures of its fills would need parts of their own. Whatever a damaged package says is about itself alone. */
function storedTheme(bytes: Uint8Array): string | undefined {
  try {
    const source = new OfficePackage(bytes);
    const part = source.partNames().find(name => /theme\/theme\d*\.xml$/.test(name));
    const isAlone = part !== undefined && source.relationships(part).length === 0;
    return isAlone ? new TextDecoder().decode(source.bytes(part)) : undefined;
  } catch {
    return undefined;
  }
}
