// Files of the 97-2003 formats on their way through the survey: they are converted first, and then go the road of what
// they became.
import { basename } from 'node:path';
import { convertOld, type OfficeKind } from '#legacy/convert-old.ts';
import { readPropertySets, SUMMARY } from '#legacy/property-sets.ts';
import { Streams } from '#legacy/streams.ts';
import { blankDocumentBytes } from '#main/documents/blanks/blank-document.ts';
import type { SurveyRow } from './row.ts';

export const isOldKind = (kind: string): boolean => /^(?:doc|dot|xls|xlt|ppt|pps|pot)$/.test(kind);

/** Refuses a file with a `UserFacingError`. */
export function convertedFile(
  bytes: Uint8Array,
  file: string,
): { readonly bytes: Uint8Array; readonly kind: OfficeKind } {
  const blank = (kind: OfficeKind) => blankDocumentBytes(kind, { languageTag: 'en-US' });
  return convertOld({ bytes, name: basename(file), blank });
}

/** What the old file told of itself, beside what the new document came to. */
export function oldMeasures(bytes: Uint8Array, kind: OfficeKind, pieces: number): SurveyRow['measures'] {
  if (kind !== 'docx') return {};
  const [summary] = readPropertySets(new Streams(bytes).read('\x05SummaryInformation'));
  const pages = summary?.get(SUMMARY.pages);
  // Programs that never laid the text out told one page of everything.
  if (typeof pages !== 'number' || pages < 2) return {};
  return { pages: [Number(pages === pieces), 1] };
}
