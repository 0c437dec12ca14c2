// The one door to the 97-2003 formats: an old file becomes a new package of the matching kind.
//
// Converters run in a thread of their own, which ends a conversion that takes too long or too much memory.
import { isCompoundFile } from '#core/compound-file/read.ts';
import { UserFacingError } from '#types/errors.ts';
import type { OfficeKind } from '#types/office-kind.ts';
import { convertPresentation } from './presentation/convert-presentation.ts';
import { tried } from './shared/bytes.ts';
import { LeftOut } from './shared/left-out.ts';
import type { Converted, Converter, OldFile } from './shared/old-file.ts';
import { damagedOldFile, notReadYet, tooOldFile } from './shared/refusals.ts';
import { Streams } from './shared/streams.ts';
import { convertWord } from './word/convert-word.ts';
import { isWord2Document } from './word/read/file-information.ts';
import { convertTextFile } from './word/text-files.ts';
import { convertWorkbook } from './workbook/convert-workbook.ts';
import { olderExcel } from './workbook/read/versions.ts';
import { convertSheetText } from './workbook/text-files/convert-text.ts';

interface Format {
  readonly kind: OfficeKind;
  /** Each format is known by a stream. */
  readonly isIn: (streams: Streams) => boolean;
  readonly convert?: Converter;
}

const formats: readonly Format[] = [
  { kind: 'docx', isIn: streams => streams.has('WordDocument'), convert: convertWord },
  { kind: 'xlsx', isIn: streams => streams.has('Workbook') || streams.has('Book'), convert: convertWorkbook },
  {
    kind: 'pptx',
    isIn: streams =>
      streams.has('PowerPoint Document') || streams.has('PP97_DUALSTORAGE/PowerPoint Document'),
    convert: convertPresentation,
  },
];

/** The content decides what a file is, not its name. Fails with a `UserFacingError` that says why. */
export function convertOld(file: OldFile): Converted {
  if (isWord2Document(file.bytes)) throw tooOldFile(file.name, 'docx', 'Word 2');
  const excel = olderExcel(file.bytes);
  if (excel) throw tooOldFile(file.name, 'xlsx', excel);
  const streams = isCompoundFile(file.bytes) ? tried(() => new Streams(file.bytes)) : undefined;
  const format = streams && formats.find(({ isIn }) => isIn(streams));
  if (!streams || !format) return convertedText(file);
  const { kind, convert } = format;
  if (!convert) throw notReadYet(file.name);
  const leftOut = new LeftOut();
  // What lies within documents that lie within others stays as it is.
  const converted = file.converted ?? ((bytes: Uint8Array) => convertedWithin({ ...file, bytes }));
  const bytes = convertedOrRefused(() => convert(streams, { ...file, converted }, leftOut), file.name, kind);
  const notice = leftOut.notice(file.name, kind);
  return { kind, bytes, ...(notice ? { notice } : {}) };
}

function convertedWithin(file: OldFile): Converted | undefined {
  try {
    return convertOld({ ...file, converted: () => undefined });
  } catch {
    return undefined;
  }
}

/** Texts of other kinds often bear the name of a Word file or workbook; any other file is refused. */
function convertedText(file: OldFile): Converted {
  const kind = isPageOfWord(file.bytes) ? 'docx' : kindOfName(file.name);
  const leftOut = new LeftOut();
  const bytes = tried(() => {
    if (kind === 'xlsx') return convertSheetText(file, leftOut);
    return kind === 'docx' ? convertTextFile(file.bytes, () => file.blank('docx'), leftOut) : undefined;
  });
  if (!bytes) throw damagedOldFile(file.name, kind);
  const notice = leftOut.notice(file.name, kind);
  return { kind, bytes, ...(notice ? { notice } : {}) };
}

function convertedOrRefused(convert: () => Uint8Array, name: string, kind: OfficeKind): Uint8Array {
  try {
    return convert();
  } catch (error) {
    throw error instanceof UserFacingError ? error : damagedOldFile(name, kind, error);
  }
}

/** Word says in the pages that it writes that they are documents, or at least that it wrote them. */
const isPageOfWord = (bytes: Uint8Array): boolean =>
  /\burn:schemas-microsoft-com:office:word\b|\bProgId\s+content=(?:3D)?"?Word\.|\bGenerator"?\s+content=(?:3D)?"?Microsoft Word\b/i.test(
    new TextDecoder('latin1').decode(bytes.subarray(0, 4096)),
  );

/** What the person takes a file for that is none of the known ones. */
const kindOfName = (name: string): OfficeKind =>
  /\.(?:xl\w+|html?|mht(?:ml)?)$/i.test(name) ? 'xlsx' : /\.p[op]\w+$/i.test(name) ? 'pptx' : 'docx';
