// The one place where new documents come from.
import { editCoreProperties } from '#core/document-properties/core-properties.ts';
import { OfficePackage } from '#core/package/office-package.ts';
import type { OfficeKind } from '#types/office-kind.ts';
import { withWordDesignDefaults } from './design-defaults.ts';
import { keptGridDefaults } from './grid-defaults.ts';
import { documentLocale } from './locale.ts';
import { blankPresentation, type GridDefaults } from './presentation-blank.ts';
import { blankWordDocument } from './word-blank.ts';
import { createBlankWorkbook } from './workbook-blank.ts';

export interface BlankOptions {
  readonly languageTag: string;
  /** For a workbook: the folder that it will be saved into, with its last separator. */
  readonly location?: string;
  readonly grid?: GridDefaults;
}

/** New documents as the person's desktop and their own defaults, kept in `folder`, want them; `writer` is their author. */
export function blanksOf(
  languageTag: string,
  folder: string,
  writer: () => string = () => '',
): (kind: OfficeKind) => Promise<Uint8Array> {
  return async kind => {
    const grid = kind === 'pptx' ? await keptGridDefaults(folder) : undefined;
    const blank = blankDocumentBytes(kind, { languageTag, ...(grid ? { grid } : {}) });
    return withAuthor(kind === 'docx' ? await withWordDesignDefaults(blank, folder) : blank, writer());
  };
}

function withAuthor(document: Uint8Array, author: string): Uint8Array {
  const part = 'docProps/core.xml';
  const pkg = new OfficePackage(document);
  if (author === '' || !pkg.has(part)) return document;
  const core = editCoreProperties(new TextDecoder().decode(pkg.bytes(part)), { author });
  pkg.replacePart(part, new TextEncoder().encode(core));
  return pkg.toBytesView();
}

/** A whole package of this kind, fitting the desktop's language. */
export function blankDocumentBytes(kind: OfficeKind, options: BlankOptions): Uint8Array {
  const locale = documentLocale(options.languageTag);
  if (kind === 'docx') return blankWordDocument(locale);
  if (kind === 'pptx') return blankPresentation(locale, options.grid);
  const sheetName = `${locale.sheetStem}1`;
  return createBlankWorkbook({ sheetName, ...(options.location ? { location: options.location } : {}) });
}
