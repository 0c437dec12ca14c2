// Reads stored equations. Arguments are addressed by the path of their elements, and what stands in them by its place
// among the items: every character of a run, and every structure, counts as one.
import { attrIfAny, booleanAttr, child, childElements, children, type XmlNode } from '#core/xml/node.ts';
import { inAlphabet } from './alphabets.ts';
import type { FontOf } from './fonts.ts';
import type { BorderLine, LetterStyle, MathFont, MathNode, MathRow, MathStop } from './math-node.ts';
import {
  addedContent,
  argumentsIn,
  hidingFlag,
  isPromptStyle,
  isStructure,
  type MathTree,
  removedContent,
} from './structures.ts';

/** A tracked change within an equation, as its element names it. */
export interface MathRevision {
  readonly type: 'ins' | 'del' | 'moveFrom' | 'moveTo';
  /**
   * Empty when the element has no `id`.
   */
  readonly id: string;
  /**
   * `Unknown` when the attribute is absent or empty.
   */
  readonly author: string;
}

/** How a change shows: not at all, with a look of its own, or like anything else. */
export interface ShownChange {
  /**
   * Goes before `look`. The content gives no nodes then, but its places are still counted, so what
   * follows an insertion keeps its index.
   */
  readonly isHidden?: boolean;
  /**
   * Laid over the font of everything read inside the change, signs of structures included.
   */
  readonly look?: Partial<MathFont>;
}

/**
 * Asked once for each change element as it is reached, also for one nested in a hidden change.
 */
export type ShowChange = (revision: MathRevision) => ShownChange;

/** Changes as they are carried out. */
const carriedOut: ShowChange = ({ type }) => (removedContent.has(type) ? { isHidden: true } : {});

/** How those equations are drawn that say nothing of it. */
export interface UsualMath {
  /** Where limits of large operators stand: above and below their sign, or behind it. */
  readonly integrals: 'around' | 'beside';
  readonly sums: 'around' | 'beside';
  /** Fractions within others are smaller, also on lines of their own. */
  readonly smallFractions?: boolean;
}

/**
 * With no `limLoc` stated, ∫ has its limits behind it and ∑ has them above and below.
 */
const usualMath: UsualMath = { integrals: 'beside', sums: 'around' };

/** `zone` is an `oMath` element. Places are those of the stored equation, however its changes show. */
export function readMath(
  zone: XmlNode,
  fontOf: FontOf,
  show = carriedOut,
  usual: UsualMath = usualMath,
): MathNode {
  // A new reader for each call, since paths and the current look belong to one equation.
  return new Reader(zone, fontOf, show, usual).row(zone);
}

const readTree: MathTree<XmlNode> = { nameOf: ({ name }) => name, childrenOf: children };

/** What surrounds an item that is read. */
interface Around {
  /**
   * Stays the same inside a change: its element wraps items but begins no argument, so their
   * places count on in the argument around it.
   */
  readonly argument: string;
  /** It was taken out, so it has no places. */
  readonly isRemoved?: boolean;
  readonly isHidden?: boolean;
}

/**
 * Reads by recursion: a row collects items, an item may be a structure, and a structure reads each
 * argument as a row again. The paths are laid down once, before anything is read; the look is the
 * only state that changes on the way, and it follows the nesting of changes.
 */
class Reader {
  readonly #paths = new Map<XmlNode, string>();
  readonly #fontOf: FontOf;
  readonly #show: ShowChange;
  readonly #usual: UsualMath;
  /** That of the change around what is read. */
  #look: Partial<MathFont> | undefined;

  constructor(zone: XmlNode, fontOf: FontOf, show: ShowChange, usual: UsualMath) {
    this.#show = show;
    this.#usual = usual;
    // The look is taken at the time of the call, not when the reader is made, so a font must be
    // asked for while its change is being read. What the look states wins over the run's own font.
    this.#fontOf = (properties, normal) => {
      const font = fontOf(properties, normal);
      return this.#look ? { ...font, ...this.#look } : font;
    };
    // Has to come before any reading, because rows and placeholders look up their paths here.
    this.#address(zone, '');
  }

  /**
   * Counts every child element, properties and changes too. In a fraction at `2` whose children
   * are `fPr`, `num` and `den`, the numerator is `2.1`. The equation's own path is empty, so its
   * children are `0` and `1`, without a leading dot.
   */
  #address(element: XmlNode, path: string): void {
    this.#paths.set(element, path);
    for (const [index, each] of childElements(element).entries()) {
      this.#address(each, path === '' ? String(index) : `${path}.${index}`);
    }
  }

  /** The content of an argument: its only item, or a row of them. */
  row(element: XmlNode): MathNode {
    const argument = this.#paths.get(element) ?? '';
    const items: MathNode[] = [];
    const count = this.#collect(element, { argument }, 0, items);
    // Nodes may be there without places, when all of them were taken out, and places without
    // nodes, when an insertion is hidden. Either way the row keeps its path and a font, so that a
    // caret has somewhere to stand.
    if (items.length === 0 || count === 0)
      return { kind: 'row', items, argument, font: this.#fontOf(undefined, false) };
    return items.length === 1 ? items[0]! : { kind: 'row', items };
  }

  /** Adds what stands in an element, from a place among its argument's items on; the answer is the next place. */
  #collect(element: XmlNode, around: Around, from: number, items: MathNode[]): number {
    let index = from;
    for (const each of childElements(element)) {
      const isRemoved = removedContent.has(each.name);
      if (isRemoved || addedContent.has(each.name)) {
        const next = this.#collectChange(each, { ...around, ...(isRemoved && { isRemoved }) }, index, items);
        // Removed items are drawn where they stood but use up no places: after `ab` and a deleted
        // `c`, a following `d` is at index 2.
        if (!isRemoved) index = next;
        continue;
      }
      // Measured even where nothing is drawn, or the places after hidden content would no longer
      // be those of the stored equation.
      const length = itemLength(each);
      const node = around.isHidden ? undefined : this.#item(each);
      const stop: MathStop = { argument: around.argument, index };
      index += length;
      // A node gets a stop only if it takes a place; the stop holds the index before the item's
      // own length is added.
      const all = node?.kind === 'row' ? node.items : node ? [length > 0 ? { ...node, stop } : node] : [];
      // Stripped to the bottom, since the arguments of a removed structure were given stops of
      // their own while they were read.
      items.push(...(around.isRemoved ? all.map(withoutStops) : all));
    }
    return index;
  }

  #collectChange(change: XmlNode, around: Around, from: number, items: MathNode[]): number {
    const type = change.name as MathRevision['type'];
    const [id, author] = ['id', 'author'].map(name => attrIfAny(change, name) ?? '');
    const shown = this.#show({ type, id: id!, author: author || 'Unknown' });
    const outer = this.#look;
    // Returns before the look is touched, so there is nothing to put back.
    if (shown.isHidden) return this.#collect(change, { ...around, isHidden: true }, from, items);
    // Looks of nested changes add up: a color from the outer one and a line from the inner one
    // both show, and where both state the same property the inner one wins.
    this.#look = shown.look ? { ...outer, ...shown.look } : outer;
    const next = this.#collect(change, around, from, items);
    // Put back for the siblings that follow, which lie outside this change.
    this.#look = outer;
    return next;
  }

  #item(element: XmlNode): MathNode | undefined {
    if (element.name === 'r') return this.#text(element);
    // Properties and unknown elements give no node.
    if (!isStructure(element.name)) return undefined;
    // The properties are named after their structure: `f` has `fPr`, `nary` has `naryPr`.
    const properties = child(element, `${element.name}Pr`);
    const font = this.#fontOf(child(child(properties, 'ctrlPr'), 'rPr'), false);
    return this.#structure(element, properties, font);
  }

  #text(run: XmlNode): MathNode | undefined {
    const text = textOf(run);
    if (text === '') return undefined;
    const look = children(run, 'rPr');
    // A run can hold two `rPr`: one for its role in the formula, known here by `sty`, `nor` or
    // `scr`, and one for its look. Names come without regard to prefix, so the content has to tell
    // them apart.
    const own = look.find(each => child(each, 'sty') || child(each, 'nor') || child(each, 'scr'));
    const normal = own !== undefined && isOn(own, 'nor', false);
    const others = look.find(each => each !== own) ?? own;
    // A style that is missing or not in the table counts as italic.
    const style = styles[attrIfAny(child(own, 'sty'), 'val') ?? ''] ?? 'italic';
    const alphabet = attrIfAny(child(own, 'scr'), 'val') ?? 'roman';
    return {
      kind: 'text',
      text: normal ? text : inAlphabet(text, alphabet, style.startsWith('bold')),
      font: this.#fontOf(others, normal),
      style: normal ? 'plain' : style,
      normal,
    };
  }

  #argument(parent: XmlNode, name: string, font: MathFont): MathNode {
    const element = child(parent, name);
    // No stop here: without an element there is no path that a caret could be given.
    if (!element) return { kind: 'placeholder', font };
    return this.#filled(element, font);
  }

  #filled(element: XmlNode, font: MathFont): MathNode {
    const row = this.row(element);
    // A row that holds nothing but removed content still has items, so it is shown as it is and
    // not as a placeholder.
    if (!isEmpty(row)) return row;
    return { kind: 'placeholder', font, stop: { argument: this.#paths.get(element) ?? '', index: 0 } };
  }

  /** An argument that may be left out. An empty one takes no room, but a caret can go there. */
  #optional(parent: XmlNode, name: string, font: MathFont): MathNode | undefined {
    const element = child(parent, name);
    const flag = hidingFlag(parent.name, name);
    // The flag wins over content: a limit or degree that is marked hidden is left out even if
    // something stands in it.
    if (!element || (flag && isOn(child(parent, `${parent.name}Pr`), flag, false))) return undefined;
    const node = this.#filled(element, font);
    return node.kind === 'placeholder' ? { ...node, isQuiet: true } : node;
  }

  #structure(element: XmlNode, properties: XmlNode | undefined, font: MathFont): MathNode | undefined {
    const argument = (name: string) => this.#argument(element, name, font);
    const all = () => children(element, 'e').map(each => this.#filled(each, font));
    const value = (name: string, usual: string) => signOf(properties, name, usual);
    switch (element.name) {
      case 'f': {
        // A type that is unknown or has no value is drawn with a bar.
        const shape = shapes[value('type', 'bar')] ?? 'bar';
        return {
          kind: 'fraction',
          font,
          shape,
          numerator: argument('num'),
          denominator: argument('den'),
          ...(this.#usual.smallFractions && { isSmallWithin: true }),
        };
      }
      case 'sSub':
        return { kind: 'scripts', font, base: argument('e'), sub: argument('sub') };
      case 'sSup':
        return { kind: 'scripts', font, base: argument('e'), sup: argument('sup') };
      case 'sSubSup':
        return { kind: 'scripts', font, base: argument('e'), sub: argument('sub'), sup: argument('sup') };
      case 'sPre':
        return {
          kind: 'scripts',
          font,
          pre: true,
          base: argument('e'),
          sub: argument('sub'),
          sup: argument('sup'),
        };
      case 'rad': {
        const degree = this.#optional(element, 'deg', font);
        return { kind: 'radical', font, body: argument('e'), ...(degree && { degree }) };
      }
      case 'd':
        return {
          kind: 'delimiters',
          font,
          open: value('begChr', '('),
          close: value('endChr', ')'),
          separator: value('sepChr', '|'),
          parts: all(),
          grows: isOn(properties, 'grow', true),
        };
      case 'nary': {
        const sub = this.#optional(element, 'sub', font);
        const sup = this.#optional(element, 'sup', font);
        const sign = value('chr', '∫');
        // The range runs from U+222B to U+2233, the integral signs; any other sign, also an empty
        // one, follows the setting for sums.
        const usual = this.#usual[/[∫-∳]/.test(sign) ? 'integrals' : 'sums'];
        const stated = value('limLoc', '');
        return {
          kind: 'operator',
          font,
          sign,
          ...(sub && { sub }),
          ...(sup && { sup }),
          body: argument('e'),
          limitsAround: stated ? stated === 'undOvr' : usual === 'around',
        };
      }
      case 'limLow':
      case 'limUpp':
        return {
          kind: 'limit',
          font,
          base: argument('e'),
          limit: argument('lim'),
          side: element.name === 'limLow' ? 'below' : 'above',
        };
      case 'func':
        return { kind: 'function', font, name: argument('fName'), body: argument('e') };
      case 'acc':
        return {
          kind: 'accent',
          font,
          body: argument('e'),
          mark: value('chr', '\u0302'),
          side: 'above',
          stretches: false,
        };
      case 'bar':
        return {
          kind: 'accent',
          font,
          body: argument('e'),
          mark: '\u0305',
          side: value('pos', 'bot') === 'top' ? 'above' : 'below',
          stretches: true,
        };
      case 'groupChr':
        return {
          kind: 'accent',
          font,
          body: argument('e'),
          mark: value('chr', '⏟'),
          side: value('pos', 'bot') === 'top' ? 'above' : 'below',
          stretches: true,
        };
      case 'borderBox':
        return { kind: 'bordered', font, body: argument('e'), lines: borderLines(properties) };
      case 'phant':
        return {
          kind: 'phantom',
          font,
          body: argument('e'),
          hidden: !isOn(properties, 'show', true),
          without: roomFlags.flatMap(([flag, side]) => (isOn(properties, flag, false) ? [side] : [])),
        };
      case 'm': {
        // Rows keep the number of cells that they have; short ones aren't filled up.
        const rows = children(element, 'mr').map(row =>
          children(row, 'e').map(cell => this.#filled(cell, font)),
        );
        return { kind: 'matrix', font, rows };
      }
      case 'eqArr':
        return { kind: 'array', font, rows: all() };
      default:
        // Other structures show their body alone, with nothing hidden.
        return { kind: 'phantom', font, body: argument('e'), hidden: false };
    }
  }
}

const styles: Readonly<Record<string, LetterStyle>> = {
  p: 'plain',
  i: 'italic',
  b: 'bold',
  bi: 'boldItalic',
};

const shapes = { bar: 'bar', noBar: 'noBar', skw: 'skewed', lin: 'linear' } as Readonly<
  Record<string, 'bar' | 'noBar' | 'skewed' | 'linear'>
>;

const roomFlags = [
  ['zeroWid', 'width'],
  ['zeroAsc', 'ascent'],
  ['zeroDesc', 'descent'],
] as const;

const isEmpty = (node: MathNode): node is MathRow => node.kind === 'row' && node.items.length === 0;

/** The characters of a run. The prompt of an empty equation has none. */
function textOf(run: XmlNode): string {
  // With no text the run has no node and no places, so an equation that holds just its prompt
  // reads as empty.
  const isPrompt = children(run, 'rPr').some(look => isPromptStyle(attrIfAny(child(look, 'rStyle'), 'val')));
  return isPrompt
    ? ''
    : (child(run, 't')
        ?.children.map(each => each.text)
        .join('') ?? '');
}

/** How many places an element takes among its argument's items. */
function itemLength(element: XmlNode): number {
  // Counts code points, not UTF-16 units: `𝑥` is two units long but takes one place.
  if (element.name === 'r') return Array.from(textOf(element)).length;
  return argumentsIn(element, readTree).length > 0 ? 1 : 0;
}

/** Everything below a node loses its places, too. */
function withoutStops<Value>(value: Value): Value {
  if (Array.isArray(value)) return value.map(withoutStops) as Value;
  if (typeof value !== 'object' || value === null) return value;
  // Paths go as well as stops, or an empty row within removed content would still offer a place
  // for a caret.
  const kept = Object.entries(value).filter(([key]) => key !== 'stop' && key !== 'argument');
  return Object.fromEntries(kept.map(([key, each]) => [key, withoutStops(each)])) as Value;
}

/** A sign of the structure. One that is there without a value is none at all. */
function signOf(properties: XmlNode | undefined, name: string, usual: string): string {
  const element = child(properties, name);
  return element ? (attrIfAny(element, 'val') ?? '') : usual;
}

function isOn(properties: XmlNode | undefined, name: string, usual: boolean): boolean {
  const element = child(properties, name);
  // Three cases: an absent element gives the usual value, one without `val` is on, and otherwise
  // `val` decides.
  return element ? (booleanAttr(element, 'val') ?? true) : usual;
}

const hiddenSides = { top: 'hideTop', bottom: 'hideBot', left: 'hideLeft', right: 'hideRight' } as const;
const strikes = {
  level: 'strikeH',
  upright: 'strikeV',
  rising: 'strikeBLTR',
  falling: 'strikeTLBR',
} as const;

/**
 * Sides are drawn unless hidden, strikes only when asked for. No properties give the four sides;
 * `hideTop` with `strikeH` gives bottom, left, right and level.
 */
const borderLines = (properties: XmlNode | undefined): readonly BorderLine[] => [
  ...(Object.keys(hiddenSides) as (keyof typeof hiddenSides)[]).filter(
    side => !isOn(properties, hiddenSides[side], false),
  ),
  ...(Object.keys(strikes) as (keyof typeof strikes)[]).filter(line =>
    isOn(properties, strikes[line], false),
  ),
];
