// Puts into the form that the file format wants what an edit left in another: the order of text properties, the names
// of theme colors, and characters that markup must escape.
import type { NativeElement } from '#pptx/stored/markup/element.ts';
import { readableRoot } from '#pptx/stored/markup/readable-parts.ts';
import { type Splice, spliced } from '#pptx/stored/markup/splice.ts';
import { isElement } from '#pptx/stored/markup/vocabularies.ts';
import type { LazyPartMap } from '#pptx/stored/package/lazy-part-map.ts';
import { getPartXml, setPartXml } from '#pptx/stored/package/part-map.ts';
import { bareObjects } from './bare-objects.ts';
import { brokenObjects } from './broken-objects.ts';
import { straightLines } from './straight-lines.ts';

/** Children in their order; of those in one list an element may have only one. */
type Order = readonly (readonly string[])[];

const runProperties: Order = [
  ['ln'],
  ['noFill', 'solidFill', 'gradFill', 'blipFill', 'pattFill', 'grpFill'],
  ['effectLst', 'effectDag'],
  ['highlight'],
  ['uLnTx', 'uLn'],
  ['uFillTx', 'uFill'],
  ['latin'],
  ['ea'],
  ['cs'],
  ['sym'],
  ['hlinkClick'],
  ['hlinkMouseOver'],
  ['rtl'],
  ['extLst'],
];

const paragraphProperties: Order = [
  ['lnSpc'],
  ['spcBef'],
  ['spcAft'],
  ['buClrTx', 'buClr'],
  ['buSzTx', 'buSzPct', 'buSzPts'],
  ['buFontTx', 'buFont'],
  ['buNone', 'buAutoNum', 'buChar', 'buBlip'],
  ['tabLst'],
  ['defRPr'],
  ['extLst'],
];

const effects: Order = [
  ['blur'],
  ['fillOverlay'],
  ['glow'],
  ['innerShdw'],
  ['outerShdw'],
  ['prstShdw'],
  ['reflection'],
  ['softEdge'],
];

function orderOf(name: string): Order | undefined {
  if (name === 'effectLst') return effects;
  if (/^(?:rPr|defRPr|endParaRPr)$/.test(name)) return runProperties;
  return /^(?:pPr|defPPr|lvl[1-9]pPr)$/.test(name) ? paragraphProperties : undefined;
}

/** Puts the parts that an edit changed into good form. */
export function tidyChangedParts(parts: LazyPartMap): void {
  const changed = [...parts.keys()].filter(name => name.endsWith('.xml') && !parts.isUnchanged(name));
  for (const name of changed) {
    const text = getPartXml(parts, name)!;
    const tidied = tidyText(text);
    if (tidied !== text) setPartXml(parts, name, tidied);
  }
}

/** A part's text in good form; what can't be read as markup keeps its order. */
export function tidyText(text: string): string {
  const named = withPlainColorNames(withEscapedAmpersands(text));
  const root = readableRoot(named);
  return inOrder(spliced(named, [...brokenObjects(root), ...bareObjects(root), ...straightLines(root)]));
}

/** Comments and character data may hold any character. */
function withEscapedAmpersands(text: string): string {
  const loose = /<!--.*?-->|<!\[CDATA\[.*?\]\]>|&(?!(?:[a-z_][\w.-]*|#\d+|#x[\da-f]+);)/gis;
  return text.replace(loose, found => (found === '&' ? '&amp;' : found));
}

/** The names of theme colors as people and scripts write them, beside those that files use. */
const colorNames: Readonly<Record<string, string>> = {
  background1: 'bg1',
  background2: 'bg2',
  text1: 'tx1',
  text2: 'tx2',
  dark1: 'dk1',
  dark2: 'dk2',
  light1: 'lt1',
  light2: 'lt2',
  hyperlink: 'hlink',
  followedhyperlink: 'folHlink',
  folhlink: 'folHlink',
  phclr: 'phClr',
};

function withPlainColorNames(text: string): string {
  return text.replace(
    /(<a:schemeClr\s[^>]*?\bval\s*=\s*["'])([^"']*)/g,
    (_, before: string, name: string) => {
      const plain = name.trim().toLowerCase();
      const isKnown = /^(?:(?:bg|tx|dk|lt)[12]|accent[1-6]|hlink)$/.test(plain);
      return before + (colorNames[plain] ?? (isKnown ? plain : name));
    },
  );
}

/** Of properties that exclude each other the last one written stays. */
function inOrder(text: string): string {
  let tidied = text;
  // What is put in order may hold what isn't: a paragraph's properties hold those of its text.
  for (let depth = 0; depth < 4; depth++) {
    const splices = rearranged(readableRoot(tidied));
    if (splices.length === 0) break;
    tidied = spliced(tidied, splices);
  }
  return tidied;
}

/** The changes for the outermost elements that need one. */
function rearranged(element: NativeElement | undefined): Splice[] {
  if (element === undefined) return [];
  const { children } = element;
  const wanted = children.length > 0 && isElement(element, 'a') ? arranged(element) : children;
  const isSame = wanted.length === children.length && wanted.every((each, index) => each === children[index]);
  if (isSame) return children.flatMap(rearranged);
  return [
    {
      start: children[0]!.start,
      end: children.at(-1)!.end,
      text: wanted.map(each => each.xml).join(''),
    },
  ];
}

function arranged(element: NativeElement): readonly NativeElement[] {
  const { children, localName } = element;
  if (localName === 'p') return arrangedParagraph(children);
  const order = orderOf(localName);
  if (order === undefined) return children;
  const rankOf = (child: NativeElement) => {
    const rank = order.findIndex(names => names.includes(child.localName));
    return rank < 0 ? order.length : rank;
  };
  const isLast = (child: NativeElement, index: number) =>
    rankOf(child) === order.length || !children.slice(index + 1).some(each => rankOf(each) === rankOf(child));
  return children.filter(isLast).toSorted((a, b) => rankOf(a) - rankOf(b));
}

/** The paragraph's own properties come first and those of its end last. */
function arrangedParagraph(children: readonly NativeElement[]): readonly NativeElement[] {
  const named = (name: string) => children.filter(each => each.localName === name);
  const runs = children.filter(each => !['pPr', 'endParaRPr'].includes(each.localName));
  return [...named('pPr').slice(0, 1), ...runs, ...named('endParaRPr').slice(-1)];
}
