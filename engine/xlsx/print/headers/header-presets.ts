// The headers and footers that people choose from a list.
import { tr } from '#types/tr.ts';

export interface HeaderPreset {
  readonly label: string;
  /** As it is stored. */
  readonly code: string;
}

/** Their labels show the names of the sheet and of the file, as the printed page will. */
export function headerPresets(sheet: string, file: string): readonly HeaderPreset[] {
  const [page, pages] = [tr('Page 1'), tr('Page 1 of ?')];
  const confidential = tr('Confidential');
  const joined = (...parts: readonly string[]) => parts.join(', ');
  const [number, count] = [page, pages].map(text => text.replace('1', '&P').replace('?', '&N'));
  return [
    { label: tr('(none)'), code: '' },
    { label: page, code: `&C${number}` },
    { label: pages, code: `&C${count}` },
    { label: sheet, code: '&C&A' },
    { label: joined(confidential, tr('Date'), page), code: `&L${confidential}&C&D&R${number}` },
    { label: file, code: '&C&F' },
    { label: joined(sheet, page), code: `&C&A&R${number}` },
    { label: joined(sheet, confidential, page), code: `&L&A&C${confidential}&R${number}` },
    { label: joined(file, page), code: `&C&F&R${number}` },
    { label: joined(page, sheet), code: `&C${number}&R&A` },
    { label: joined(page, file), code: `&C${number}&R&F` },
    { label: joined(file, sheet), code: '&C&F&R&A' },
  ];
}
