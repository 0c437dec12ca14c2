// Where the program that last saved a Word document saw its pages begin, beside where ours begin.
import { OfficePackage } from '#core/package/office-package.ts';
import { attr, child, textContent, type XmlNode } from '#core/xml/node.ts';
import { type PageLine, pageLines } from '#docx/layout/places/page-lines.ts';
import type { WordPages } from '#docx/layout/word-pages.ts';
import { isOn } from '#docx/read/markup.ts';
import { removesText } from '#docx/views/markup-options.ts';
import { twinOf } from '#painting/fonts/twins.ts';

export interface PageComparison {
  /** What the file says of its length; nothing where it says nothing. */
  readonly storedPages?: number;
  /** The file itself shows that its number isn't that of its text. */
  readonly isStale: boolean;
  readonly pages: number;
  /**
   * The first letters of each page behind the first, as far as the file knows them, and whether one of ours begins so.
   * None where the file tells of more beginnings than pages: it has been changed since by something that lays out nothing.
   */
  readonly starts: readonly { readonly text: string; readonly found: boolean }[];
  /** Families of much of the text that no face at hand is as wide as: lines and pages end elsewhere without them. */
  readonly missingFonts: readonly string[];
}

/** Enough letters to tell one place from another; blanks don't count. */
const COMPARED = 24;

export function comparePages(bytes: Uint8Array, pages: WordPages): PageComparison {
  const pkg = new OfficePackage(bytes);
  const said = pkg.has('docProps/app.xml') ? child(pkg.xml('docProps/app.xml'), 'Pages') : undefined;
  const stored = Number(said?.children[0]?.text);
  // Among columns, the same mark stands where a column or a section begins.
  const hasColumns = (pages.document.sections ?? []).some(({ columns }) => (columns?.count ?? 1) > 1);
  const ours = Array.from({ length: pages.count }, (_, page) =>
    hasColumns ? columnTexts(pages, page) : [pageText(pages, page)],
  ).flat();
  const body = pkg.xml(pages.document.part);
  const known = storedStarts(body);
  const starts = (stored > 0 && known.length >= stored && !hasColumns ? [] : known).map(text => ({
    text,
    found: ours.some(own => own !== '' && (own.startsWith(text) || text.startsWith(own))),
  }));
  return {
    ...(stored > 0 && { storedPages: stored }),
    isStale: stored > 0 && isStale(body, stored, hasColumns),
    pages: pages.count,
    starts,
    missingFonts: missingFonts(pages),
  };
}

/** Families that show less of the text hardly move its pages. */
const MUCH = 0.1;

function missingFonts(pages: WordPages): string[] {
  const shown = new Map<string, number>();
  let all = 0;
  for (let page = 0; page < pages.count; page++)
    for (const { placed } of pageLines(pages.page(page)))
      for (const { run, text } of placed.line.runs) {
        all += text.length;
        shown.set(run.font.family, (shown.get(run.font.family) ?? 0) + text.length);
      }
  return [...shown]
    .filter(([family, count]) => count > MUCH * all && !twinOf(family))
    .map(([family]) => family);
}

/** More letters than a page of small text holds. */
const MOST_LETTERS = 8000;

/**
 * Programs store the number that they had got to: a long text may have been saved before all of it was laid out. And
 * some that change a text leave the number as it was.
 */
function isStale(body: XmlNode, stored: number, hasColumns: boolean): boolean {
  const pieces = [0];
  let breaks = 0;
  const visit = (node: XmlNode) => {
    if (aside.has(node.name)) return;
    if (node.name === 'br' && attr(node, 'type') === 'page') breaks++;
    if (node.name === 'lastRenderedPageBreak') pieces.push(0);
    if (node.name === 't') pieces.push(pieces.pop()! + textContent(node).length);
    else node.children.forEach(visit);
  };
  visit(body);
  const hasMoreMarks = pieces.length > stored + 1 && !hasColumns;
  return breaks >= stored || hasMoreMarks || pieces.at(-1)! > MOST_LETTERS;
}

const bodyLines = (pages: WordPages, page: number): readonly PageLine[] =>
  pageLines(pages.page(page)).filter(({ story, repeated }) => !story && !repeated);

/** The first letters of a page's body, without list labels and objects. */
const pageText = (pages: WordPages, page: number): string => firstLetters(bodyLines(pages, page));

function firstLetters(lines: readonly PageLine[]): string {
  let text = '';
  for (const { placed } of lines) {
    for (const { run, text: own } of placed.line.runs) {
      const isDeleted = run.of.revision && removesText(run.of.revision);
      if (run.offset !== undefined && !isDeleted && !isSign(run.of.text)) text += letters(own);
    }
    if (text.length >= COMPARED) break;
  }
  return text.slice(0, COMPARED);
}

/** The first letters of the page, and of each column and section that begins on it. */
function columnTexts(pages: WordPages, page: number): readonly string[] {
  const { blocks, sections = [] } = pages.document;
  const firsts = new Set(sections.map(({ startBlock }) => blocks[startBlock]?.source.address));
  const lines = bodyLines(pages, page);
  return lines.flatMap((line, at) => {
    const before = lines[at - 1];
    // The cells of a row stand beside each other, too.
    const isColumn = before && !line.cell && !before.cell && line.y < before.y;
    const isSection = line.placed.first && firsts.has(line.placed.paragraph.source.address);
    return !before || isColumn || isSection ? [firstLetters(lines.slice(at))] : [];
  });
}

/** Pages may show small letters as capitals, and signs that are stored as elements of their own. */
const letters = (text: string) => text.replace(/[^\p{L}\p{N}]/gu, '').toLowerCase();

/** Signs of symbol fonts may show as letters, though the file has none for them. */
const isSign = (text: string): boolean => /^[\uE000-\uF8FF]+$/.test(text);

const isHidden = (run: XmlNode): boolean => isOn(child(child(run, 'rPr'), 'vanish'));

/** Elements whose text stands elsewhere, or nowhere. */
const aside = new Set(['txbxContent', 'Fallback', 'instrText', 'delText', 'footnoteReference', 'pPr', 'rPr']);

function storedStarts(document: XmlNode): string[] {
  let text = '';
  const starts: number[] = [];
  const visit = (node: XmlNode) => {
    if (aside.has(node.name) || (node.name === 'r' && isHidden(node))) return;
    if (node.name === 'lastRenderedPageBreak') starts.push(text.length);
    if (node.name === 't') text += letters(node.children.map(each => each.text).join(''));
    else node.children.forEach(visit);
  };
  visit(document);
  return [...new Set(starts)]
    .filter(at => at > 0 && at < text.length)
    .map(at => text.slice(at, at + COMPARED));
}
