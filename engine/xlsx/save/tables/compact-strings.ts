// Shared strings that have lost most of their entries are numbered anew, with the cells that name them.
import type { Workbook } from '#xlsx/model/workbook.ts';
import type { WorkbookParts } from '#xlsx/package/workbook-parts.ts';

/** Fewer entries, and larger sheets, aren't worth it. */
const leastEmpty = 100;
const mostText = 32 * 1024 * 1024;

const entry = /<((?:[\w.-]+:)?si)(?:\s[^<>]*)?(?:\/>|>([\s\S]*?)<\/\1\s*>)/g;
const emptyEntry = /^\s*<(?:[\w.-]+:)?t(?:\s[^<>]*)?(?:\/>|><\/[^<>]*>)\s*$/;
const namingCell = /<(?:[\w.-]+:)?c(?=\s)(?=[^<>]*\st=["']s["'])[^<>/]*>/g;
/** A formula may stand before the number. */
const namedText =
  /(<(?:[\w.-]+:)?c(?=\s)(?=[^<>]*\st=["']s["'])[^<>/]*>\s*(?:<(?:[\w.-]+:)?f(?:\s[^<>]*)?(?:\/>|>[^<]*<\/[^<>]*>)\s*)?<(?:[\w.-]+:)?v[^<>]*>\s*)(\d+)/g;

/** Call it once all parts are written. Nothing happens unless most entries are empty and all cells can be read. */
export function* compactStrings(parts: WorkbookParts, book: Workbook): Generator<undefined, void> {
  const table = parts.related(book.part, 'sharedStrings');
  if (!table) return;
  const entries = [...parts.text(table).matchAll(entry)].map(([, , content = '']) =>
    emptyEntry.test(content),
  );
  const empty = entries.filter(Boolean).length;
  const sheets = [...book.sheets, ...book.otherSheets]
    .map(({ part }) => part)
    .filter(part => parts.has(part));
  const length = sheets.reduce((sum, part) => sum + parts.bytes(part).length, 0);
  if (empty < Math.max(leastEmpty, entries.length / 2) || length > mostText) return;
  const named = new Set<number>();
  let count = 0;
  for (const sheet of sheets) {
    const text = parts.text(sheet);
    const found = [...text.matchAll(namedText)];
    if (found.length !== (text.match(namingCell)?.length ?? 0)) return;
    for (const [, , index] of found) named.add(Number(index));
    count += found.length;
    yield;
  }
  const kept = entries.flatMap((isEmpty, at) => (isEmpty && !named.has(at) ? [] : [at]));
  const places = new Map(kept.map((before, now) => [before, now]));
  for (const sheet of sheets) {
    const text = parts.text(sheet);
    const next = text.replace(
      namedText,
      (_, open: string, index: string) => open + (places.get(Number(index)) ?? kept.length),
    );
    if (next !== text) parts.setText(sheet, next);
    yield;
  }
  let at = -1;
  const texts = parts.text(table).replace(entry, item => (places.has(++at) ? item : ''));
  parts.setText(
    table,
    texts
      .replace(/(\suniqueCount=["'])\d+/, `$1${kept.length}`)
      .replace(/(\scount=["'])\d+/, `$1${Math.max(count, kept.length)}`),
  );
}
