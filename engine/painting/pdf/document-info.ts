// What a PDF says of itself: title, author, language and when it was made.
import { pdfText } from './pdf-syntax.ts';

export interface PdfDocumentInfo {
  readonly title?: string;
  readonly author?: string;
  readonly subject?: string;
  readonly keywords?: string;
  /** A language tag such as `de-AT`. */
  readonly lang?: string;
}

const longestText = 4096;
const languageTag = /^[a-z]{2,8}(?:-[a-z\d]{1,8})*$/i;

interface Written {
  readonly text: string;
  readonly language: string | undefined;
}

/** The language of most of the text, as a tag; nothing where nobody tells it. */
export function mostUsedLanguage(runs: readonly Written[]): string | undefined {
  const lengths = new Map<string, number>();
  for (const { text, language } of runs) {
    // Text that isn't to be proofed is marked with tags such as `x-none`.
    if (language && /^[a-z]{2,3}(-[a-z\d]{2,8})*$/i.test(language))
      lengths.set(language, (lengths.get(language) ?? 0) + text.length);
  }
  return [...lengths].sort(([, one], [, other]) => other - one)[0]?.[0];
}

/** Whether a page sent information that a PDF can hold. */
export function isPdfDocumentInfo(value: unknown): value is PdfDocumentInfo {
  if (typeof value !== 'object' || value === null) return false;
  const { title, author, subject, keywords, lang } = value as Record<string, unknown>;
  return (
    [title, author, subject, keywords].every(
      text => text === undefined || (typeof text === 'string' && text.length <= longestText),
    ) &&
    (lang === undefined || (typeof lang === 'string' && languageTag.test(lang)))
  );
}

/** The inner text of the information dictionary. */
export function informationEntries(info: PdfDocumentInfo, made = new Date()): string {
  const texts: readonly [string, string | undefined][] = [
    ['Title', info.title],
    ['Author', info.author],
    ['Subject', info.subject],
    ['Keywords', info.keywords],
    ['Creator', 'Kestro'],
    ['Producer', 'Kestro'],
  ];
  const date = made.toISOString().replace(/\D/g, '').slice(0, 14);
  const entries = texts.flatMap(([name, text]) => (text ? [`/${name} ${pdfText(text)}`] : []));
  return [...entries, `/CreationDate (D:${date}Z)`, `/ModDate (D:${date}Z)`].join('\n');
}

/** The inner text that the information adds to the catalog. */
export function catalogEntries({ title, lang }: PdfDocumentInfo): string {
  const entries = [lang && `/Lang ${pdfText(lang)}`, title && '/ViewerPreferences <</DisplayDocTitle true>>'];
  return entries.filter(Boolean).join('\n');
}
