// Which shared strings nobody shows any more: what somebody deleted shall not stay in the file.
import type { Workbook } from '#xlsx/model/workbook.ts';
import type { WorkbookParts } from '#xlsx/package/workbook-parts.ts';

const macroCells = /<(?:[\w.-]+:)?c\s[^<>]*?\bt=["']s["'][^<>]*>[\s\S]*?<(?:[\w.-]+:)?v[^<>]*>\s*(\d+)/g;

/** The strings that cells showed when the file was opened and that none shows now. */
export function* unusedStrings(
  parts: WorkbookParts,
  book: Workbook,
  opened: Workbook,
): Generator<undefined, ReadonlySet<number>> {
  const unused = new Set<number>();
  for (const { cells } of opened.sheets) {
    cells.forEachSharedText(index => unused.add(index));
    yield;
  }
  for (const { cells } of book.sheets) {
    cells.forEachSharedText(index => unused.delete(index));
    yield;
  }
  withoutMacros(unused, parts, book);
  return unused.size === 0 ? unused : withoutResults(unused, book);
}

/** Macro sheets name texts, too. */
function withoutMacros(
  unused: Set<number>,
  parts: WorkbookParts,
  { otherSheets }: Workbook,
): ReadonlySet<number> {
  for (const { part } of otherSheets) {
    if (unused.size === 0 || !parts.has(part)) continue;
    for (const [, index] of parts.text(part).matchAll(macroCells)) unused.delete(Number(index));
  }
  return unused;
}

/** Some programs store the results of formulas as shared strings too. */
function withoutResults(unused: ReadonlySet<number>, { sheets, strings }: Workbook): ReadonlySet<number> {
  const results = new Set<unknown>();
  const texts = new Set([...unused].map(index => strings.plain(index)));
  for (const { cells } of sheets) {
    cells.forEachFormula(({ value }) => {
      if (texts.has(value as string)) results.add(value);
    });
  }
  return new Set([...unused].filter(index => !results.has(strings.plain(index))));
}

/**
 * Places among the file's shared strings that new texts may take: of texts that went, and of those that earlier saves
 * emptied.
 */
export function freeStrings(parts: WorkbookParts, book: Workbook, opened: Workbook): ReadonlySet<number> {
  const { strings, sheets } = book;
  const empty = new Set<number>();
  for (let index = 0; index < strings.storedCount; index++) if (strings.get(index) === '') empty.add(index);
  for (const { cells } of empty.size > 0 ? sheets : []) cells.forEachSharedText(index => empty.delete(index));
  const gone = unusedStrings(parts, book, opened);
  for (;;) {
    const { done, value } = gone.next();
    if (done) return new Set([...value, ...withoutResults(withoutMacros(empty, parts, book), book)]);
  }
}
