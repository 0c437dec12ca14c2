// The list of sheets in the document's properties, which file managers show. It stands among other titles, such as those
// of named ranges, in groups with a label each.
import { setAttribute } from '#core/lossless/attributes.ts';
import { elementMaker } from '#core/lossless/edit.ts';
import { elements, first, textContent } from '#core/lossless/find.ts';
import type { LosslessNode } from '#core/lossless/node.ts';
import { parseElement } from '#core/lossless/parse.ts';
import { escapeText } from '#core/xml/entities.ts';
import type { Workbook } from '#xlsx/model/workbook.ts';
import type { WorkbookParts } from '#xlsx/package/workbook-parts.ts';

const worksheets = 'Worksheets';
const charts = 'Charts';

interface Group {
  readonly label: string;
  readonly titles: readonly string[];
}

/** Brings the groups of sheets in line with the workbook; others, and lists that can't be understood, stay. */
export function writeSheetTitles(parts: WorkbookParts, book: Workbook, opened: Workbook): void {
  const part = parts.related('', 'extended-properties');
  if (!part) return;
  const stored = storedGroups(parts, part);
  const own = stored && sheetGroups(stored, opened);
  if (!stored || !own) return;
  const others = stored.filter(group => group !== own.sheets && group !== own.charts);
  const groups = [
    { label: own.sheets?.label ?? worksheets, titles: book.sheets.map(sheet => sheet.name) },
    { label: own.charts?.label ?? charts, titles: book.chartSheets.map(sheet => sheet.name) },
  ].filter(group => group.titles.length > 0);
  const written = [...groups, ...others];
  if (JSON.stringify(written) !== JSON.stringify(stored)) writeGroups(parts.root(part), written);
}

/** Nothing where the part is damaged: no save fails over it. */
function storedGroups(parts: WorkbookParts, part: string): readonly Group[] | undefined {
  try {
    return readGroups(parseElement(parts.text(part)));
  } catch {
    return undefined;
  }
}

function vectorsOf(root: LosslessNode): (LosslessNode | undefined)[] {
  return ['HeadingPairs', 'TitlesOfParts'].map(name => first(first(root, name), 'vector'));
}

/** Nothing where the counts and the titles don't add up. */
function readGroups(root: LosslessNode): readonly Group[] | undefined {
  const [pairs, titles] = vectorsOf(root).map(vector => elements(vector));
  if (pairs.length === 0 || pairs.length % 2 > 0) return undefined;
  const groups: Group[] = [];
  let at = 0;
  for (let index = 0; index < pairs.length; index += 2) {
    const label = first(pairs[index], 'lpstr');
    const count = Number(textContent(first(pairs[index + 1], 'i4')) || Number.NaN);
    if (!label || !Number.isInteger(count) || count < 0) return undefined;
    groups.push({ label: textContent(label), titles: titles.slice(at, at + count).map(textContent) });
    at += count;
  }
  return at === titles.length ? groups : undefined;
}

/** The groups are known by their English labels, or by what they hold where another language wrote them. */
function sheetGroups(
  groups: readonly Group[],
  opened: Workbook,
): { readonly sheets?: Group; readonly charts?: Group } | undefined {
  const labeled = groups.find(group => group.label === worksheets);
  if (labeled) return { sheets: labeled, charts: groups.find(group => group.label === charts) };
  const holds = (group: Group | undefined, sheets: readonly { readonly name: string }[]) =>
    sheets.length > 0 && JSON.stringify(group?.titles) === JSON.stringify(sheets.map(sheet => sheet.name));
  const sheets = holds(groups[0], opened.sheets) ? groups[0] : undefined;
  const next = groups[sheets ? 1 : 0];
  const chartGroup = holds(next, opened.chartSheets) ? next : undefined;
  const isKnown = sheets || (opened.sheets.length === 0 && chartGroup);
  return isKnown ? { sheets, charts: chartGroup } : undefined;
}

function writeGroups(root: LosslessNode, groups: readonly Group[]): void {
  const [pairs, titles] = vectorsOf(root) as [LosslessNode, LosslessNode];
  const element = elementMaker(pairs);
  const fill = (vector: LosslessNode, children: readonly LosslessNode[]) => {
    setAttribute(vector, 'size', children.length);
    vector.children = [...children];
  };
  fill(
    pairs,
    groups.flatMap(group => [
      element('variant', {}, [element('lpstr', {}, [escapeText(group.label)])]),
      element('variant', {}, [element('i4', {}, [escapeText(String(group.titles.length))])]),
    ]),
  );
  fill(
    titles,
    groups.flatMap(group => group.titles.map(title => element('lpstr', {}, [escapeText(title)]))),
  );
}
