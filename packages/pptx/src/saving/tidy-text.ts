// Puts the properties of text into the order that the file format wants, where an edit left them in another.
import { type NativeElement, rootElement } from '#pptx/stored/markup/element.ts';
import { type Splice, spliced } from '#pptx/stored/markup/splice.ts';
import { isElement } from '#pptx/stored/markup/vocabularies.ts';
import type { LazyPartMap } from '#pptx/stored/package/lazy-part-map.ts';
import { getPartXml, setPartXml } from '#pptx/stored/package/part-map.ts';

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

function orderOf(name: string): Order | undefined {
  if (/^(?:rPr|defRPr|endParaRPr)$/.test(name)) return runProperties;
  return /^(?:pPr|defPPr|lvl[1-9]pPr)$/.test(name) ? paragraphProperties : undefined;
}

/** The parts that an edit changed, with the properties of their text in order. Parts that can't be read stay as they are. */
export function tidyChangedParts(parts: LazyPartMap): void {
  const changed = [...parts.keys()].filter(name => name.endsWith('.xml') && !parts.isUnchanged(name));
  for (const name of changed) {
    const text = getPartXml(parts, name)!;
    const tidied = tidyText(text);
    if (tidied !== text) setPartXml(parts, name, tidied);
  }
}

/** A part's text with everything in order; of properties that exclude each other the last one written stays. */
export function tidyText(text: string): string {
  let tidied = text;
  // What is put in order may hold what isn't: a paragraph's properties hold those of its text.
  for (let depth = 0; depth < 4; depth++) {
    const splices = rearranged(readable(tidied));
    if (splices.length === 0) break;
    tidied = spliced(tidied, splices);
  }
  return tidied;
}

function readable(text: string): NativeElement | undefined {
  try {
    return rootElement(text);
  } catch {
    return undefined;
  }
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
