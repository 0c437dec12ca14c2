// Files of the 97-2003 formats on their way through the survey: they are converted first, and then go the road of what
// they became.
import { basename } from 'node:path';
import { convertOld } from '#legacy/convert-old.ts';
import { readPropertySets, SUMMARY } from '#legacy/shared/property-sets.ts';
import { Streams } from '#legacy/shared/streams.ts';
import { blankDocumentBytes } from '#main/documents/blanks/blank-document.ts';
import { engines } from '#tools/picture/engines.ts';
import type { OfficeKind } from '#types/office-kind.ts';
import type { SurveyRow } from './row.ts';
import { compareThumbnail } from './thumbnail.ts';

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
export async function oldMeasures(
  bytes: Uint8Array,
  converted: Uint8Array,
  kind: OfficeKind,
  pieces: number,
): Promise<SurveyRow['measures']> {
  if (kind === 'pptx') {
    const toScenes = await engines[kind]!();
    const first = await compareThumbnail(bytes, async () => (await toScenes(converted, 1))[0]);
    return first ? { firstSlide: Math.round(first.alike * 1000) / 1000 } : {};
  }
  if (kind !== 'docx') return {};
  const [summary] = readPropertySets(new Streams(bytes).read('\x05SummaryInformation'));
  const pages = summary?.get(SUMMARY.pages);
  // Programs that never laid the text out told one page of everything.
  if (typeof pages !== 'number' || pages < 2) return {};
  return { pages: [Number(pages === pieces), 1] };
}
