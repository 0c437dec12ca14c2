// The lists of the new document.

import type { Level, List, ListOverride } from '#legacy/word/read/lists.ts';
import { applyChp } from '#legacy/word/read/properties/character-properties.ts';
import { applyPap } from '#legacy/word/read/properties/paragraph-properties.ts';
import type { WordDocument } from '#legacy/word/read/word-document.ts';
import { around, switched, valued } from '#legacy/word/write/markup/markup.ts';
import { paragraphLook } from '#legacy/word/write/markup/paragraph-properties.ts';
import { rPr } from '#legacy/word/write/markup/run-properties.ts';

/** Nothing when the document has no lists, or nothing that refers to one. */
export function numberingXml(
  doc: WordDocument,
  { lists, listOverrides }: Pick<WordDocument, 'lists' | 'listOverrides'>,
): string | undefined {
  if (lists.length === 0 || listOverrides.length === 0) return undefined;
  // When lists share an `lsid`, the first one wins: the pairs are reversed, and a later pair
  // replaces an earlier one in the map. For the ids 7, 9, 7 the id 7 leads to index 0.
  const listIds = new Map(lists.map(({ lsid }, index) => [lsid, index]).reverse() as [number, number][]);
  const abstract = lists.map((list, index) => listXml(doc, list, index));
  // A `numId` is the index plus 1, matching `ilfo`, which counts from 1. An override whose list
  // isn't found refers to list 0.
  const numbers = listOverrides.map((override, index) =>
    overrideXml(doc, override, index + 1, listIds.get(override.lsid) ?? 0),
  );
  // The schema wants every `w:abstractNum` before the first `w:num`.
  return abstract.join('') + numbers.join('');
}

function listXml(doc: WordDocument, list: List, id: number): string {
  const levels = list.levels.map((level, ilvl) => levelXml(doc, level, ilvl, styleOf(doc, list, ilvl)));
  const kind = list.simple ? 'singleLevel' : 'multilevel';
  return `<w:abstractNum w:abstractNumId="${id}">${valued('multiLevelType', kind)}${levels.join('')}</w:abstractNum>`;
}

/** The style that a level numbers, if the style says so, too. */
function styleOf(doc: WordDocument, { lsid, styles }: List, ilvl: number): string | undefined {
  // Without a style, -1 finds nothing in the array, and the level gets no `pStyle`.
  const istd = styles[ilvl] ?? -1;
  const style = doc.styles[istd];
  if (style?.type !== 1) return undefined;
  const { ilfo = 0, ilvl: own = 0 } = applyPap({ istd }, style.papx);
  // The link must hold both ways: an `ilfo` of 3 reads `listOverrides[2]`, which has to name this
  // same list, and the style's own level must be this one.
  return doc.listOverrides[ilfo - 1]?.lsid === lsid && own === ilvl ? style.id : undefined;
}

function levelXml(doc: WordDocument, level: Level, ilvl: number, style?: string): string {
  const { start, format, text, jc, suffix, isLegal, restart, papx, chpx } = level;
  // A level can't place a paragraph in a table, so what concerns tables is dropped before the look
  // is written.
  const { inTable: _, tap: __, ...pap } = applyPap({ istd: 0 }, papx);
  const look = rPr(applyChp({}, chpx, {}, doc.fonts), doc.styles);
  return [
    `<w:lvl w:ilvl="${ilvl}">`,
    valued('start', Math.max(0, start)),
    valued('numFmt', format),
    valued('lvlRestart', restart),
    valued('pStyle', style),
    isLegal ? switched('isLgl', true) : '',
    suffix === 'tab' ? '' : valued('suff', suffix),
    valued('lvlText', text),
    valued('lvlJc', jc),
    around('pPr', paragraphLook(pap)),
    around('rPr', look),
    '</w:lvl>',
  ].join('');
}

function overrideXml(doc: WordDocument, override: ListOverride, id: number, list: number): string {
  // One entry for each of the levels 0 to 8; those with empty content add nothing.
  const others = Array.from({ length: 9 }, (_, ilvl) => {
    const level = override.levels.get(ilvl);
    const start = override.starts.get(ilvl);
    // A whole level takes precedence over a mere start. No style is passed, so `pStyle` is stated
    // just in the abstract list.
    const content = level ? levelXml(doc, level, ilvl) : valued('startOverride', start);
    return content && `<w:lvlOverride w:ilvl="${ilvl}">${content}</w:lvlOverride>`;
  });
  return `<w:num w:numId="${id}">${valued('abstractNumId', list)}${others.join('')}</w:num>`;
}
