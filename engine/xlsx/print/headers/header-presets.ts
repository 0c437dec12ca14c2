// The headers and footers that people choose from a list.
import { tr } from '#types/tr.ts';

export interface HeaderPreset {
  readonly label: string;
  /** As it is stored. */
  readonly code: string;
}

/** Their labels show the names of the sheet and of the file, as the printed page will. */
export function headerPresets(sheet: string, file: string): readonly HeaderPreset[] {
  const page = tr('Page 1');
  const confidential = tr('Confidential');
  const joined = (...parts: readonly string[]) => parts.join(', ');
  return [
    { label: tr('(none)'), code: '' },
    { label: page, code: '&CPage &P' },
    { label: tr('Page 1 of ?'), code: '&CPage &P of &N' },
    { label: sheet, code: '&C&A' },
    { label: joined(confidential, tr('Date'), page), code: '&LConfidential&C&D&RPage &P' },
    { label: file, code: '&C&F' },
    { label: joined(sheet, page), code: '&C&A&RPage &P' },
    { label: joined(sheet, confidential, page), code: '&L&A&CConfidential&RPage &P' },
    { label: joined(file, page), code: '&C&F&RPage &P' },
    { label: joined(page, sheet), code: '&CPage &P&R&A' },
    { label: joined(page, file), code: '&CPage &P&R&F' },
    { label: joined(file, sheet), code: '&C&F&R&A' },
  ];
}
