// What a Word file says of the document as a whole.
import { u16, u32 } from '#legacy/shared/bytes.ts';
import type { NoteFormats } from './properties/section-properties.ts';

export interface DocumentSettings {
  /** Even pages have headers of their own. */
  readonly hasEvenHeaders: boolean;
  readonly mirrorMargins: boolean;
  readonly gutterAtTop: boolean;
  readonly defaultTab: number;
  readonly autoHyphenation: boolean;
  readonly hyphenateCaps: boolean;
  readonly hyphenationZone: number;
  readonly hyphensInARow: number;
  readonly trackRevisions: boolean;
  readonly notes: NoteFormats;
  /** How the layout of older programs is kept, bit by bit. */
  readonly compatibility: number;
  /** Which separators of notes and which headers there are, in files before 97. */
  readonly headerKinds: number;
  /** Only its form fields can be filled in. */
  readonly isFormProtected: boolean;
}

/** Fails when the record is cut short. */
export function readDocumentSettings(dop: Uint8Array): DocumentSettings {
  const [first, spelling, review, notes] = [u16(dop, 0), u16(dop, 4), u16(dop, 6), u16(dop, 2)];
  const isWhole = dop.length >= 84;
  const isLater = dop.length >= 500;
  const endnotes = isWhole ? u32(dop, 52) : 0;
  return {
    hasEvenHeaders: (first & 1) !== 0,
    headerKinds: first >> 8,
    mirrorMargins: (review & 0x20) !== 0,
    gutterAtTop: isWhole && (u16(dop, 82) & 0x8000) !== 0,
    defaultTab: u16(dop, 10),
    autoHyphenation: (spelling & 0x1000) !== 0,
    hyphenateCaps: (spelling & 0x0800) !== 0,
    hyphenationZone: u16(dop, 14),
    hyphensInARow: u16(dop, 16),
    trackRevisions: (spelling & 0x8000) !== 0,
    isFormProtected: (review & 0x0200) !== 0,
    compatibility: isWhole ? u32(dop, 84 <= dop.length - 4 ? 84 : 8) : u16(dop, 8),
    notes: {
      footnotePlace: (first >> 5) & 3,
      footnoteRestart: notes & 3,
      footnoteStart: notes >> 2,
      ...(isWhole && {
        endnoteRestart: endnotes & 3,
        endnoteStart: (endnotes >> 2) & 0x3fff,
        endnotePlace: (endnotes >> 16) & 3,
        footnoteFormat: isLater ? u16(dop, 492) : (endnotes >> 18) & 15,
        endnoteFormat: isLater ? u16(dop, 494) : (endnotes >> 22) & 15,
      }),
    },
  };
}
