// Reads stored equations. Arguments are addressed by the path of their elements, and what stands in them by its place
// among the items: every character of a run, and every structure, counts as one.
import { attrIfAny, booleanAttr, child, childElements, children, type XmlNode } from '#core/xml/node.ts';
import { inAlphabet } from './alphabets.ts';
import type { FontOf } from './fonts.ts';
import type { BorderLine, LetterStyle, MathFont, MathNode, MathRow, MathStop } from './math-node.ts';

/** `zone` is an `oMath` element. Text that somebody deleted with changes tracked is left out. */
export function readMath(zone: XmlNode, fontOf: FontOf): MathNode {
  return new Reader(zone, fontOf).row(zone);
}

const removed: ReadonlySet<string> = new Set(['del', 'moveFrom']);
const added: ReadonlySet<string> = new Set(['ins', 'moveTo']);

/** What a structure's argument elements are called, by the structure. */
const argumentsOf: Readonly<Record<string, readonly string[]>> = {
  acc: ['e'],
  bar: ['e'],
  borderBox: ['e'],
  box: ['e'],
  d: ['e'],
  eqArr: ['e'],
  f: ['num', 'den'],
  func: ['fName', 'e'],
  groupChr: ['e'],
  limLow: ['e', 'lim'],
  limUpp: ['e', 'lim'],
  m: ['mr'],
  nary: ['sub', 'sup', 'e'],
  phant: ['e'],
  rad: ['deg', 'e'],
  sPre: ['sub', 'sup', 'e'],
  sSub: ['e', 'sub'],
  sSubSup: ['e', 'sub', 'sup'],
  sSup: ['e', 'sup'],
};

class Reader {
  readonly #paths = new Map<XmlNode, string>();
  readonly #fontOf: FontOf;

  constructor(zone: XmlNode, fontOf: FontOf) {
    this.#fontOf = fontOf;
    this.#address(zone, '');
  }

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
    const count = this.#collect(element, argument, 0, items);
    if (items.length === 0 || count === 0) return { kind: 'row', items, argument };
    return items.length === 1 ? items[0]! : { kind: 'row', items };
  }

  /** Adds what stands in an element, from a place among its argument's items on; the answer is the next place. */
  #collect(element: XmlNode, argument: string, from: number, items: MathNode[]): number {
    let index = from;
    for (const each of childElements(element)) {
      if (removed.has(each.name)) continue;
      if (added.has(each.name)) {
        index = this.#collect(each, argument, index, items);
        continue;
      }
      const node = this.#item(each);
      const stop: MathStop = { argument, index };
      const length = itemLength(each);
      index += length;
      if (node?.kind === 'row') items.push(...node.items);
      else if (node) items.push(length > 0 ? { ...node, stop } : node);
    }
    return index;
  }

  #item(element: XmlNode): MathNode | undefined {
    if (element.name === 'r') return this.#text(element);
    if (!argumentsOf[element.name]) return undefined;
    const properties = child(element, `${element.name}Pr`);
    const font = this.#fontOf(child(child(properties, 'ctrlPr'), 'rPr'), false);
    return this.#structure(element, properties, font);
  }

  #text(run: XmlNode): MathNode | undefined {
    const content = child(run, 't');
    const text = content?.children.map(each => each.text).join('') ?? '';
    if (text === '') return undefined;
    const look = children(run, 'rPr');
    const own = look.find(each => child(each, 'sty') || child(each, 'nor') || child(each, 'scr'));
    const normal = own !== undefined && isOn(own, 'nor', false);
    const others = look.find(each => each !== own) ?? own;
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
    if (!element) return { kind: 'placeholder', font };
    return this.#filled(element, font);
  }

  #filled(element: XmlNode, font: MathFont): MathNode {
    const row = this.row(element);
    if (!isEmpty(row)) return row;
    return { kind: 'placeholder', font, stop: { argument: this.#paths.get(element) ?? '', index: 0 } };
  }

  #optional(parent: XmlNode, name: string, isHidden: boolean): MathNode | undefined {
    const element = child(parent, name);
    const row = element && !isHidden ? this.row(element) : undefined;
    return row && !isEmpty(row) ? row : undefined;
  }

  #structure(element: XmlNode, properties: XmlNode | undefined, font: MathFont): MathNode | undefined {
    const argument = (name: string) => this.#argument(element, name, font);
    const all = () => children(element, 'e').map(each => this.#filled(each, font));
    const value = (name: string, usual: string) => signOf(properties, name, usual);
    switch (element.name) {
      case 'f': {
        const shape = shapes[value('type', 'bar')] ?? 'bar';
        return {
          kind: 'fraction',
          font,
          shape,
          numerator: argument('num'),
          denominator: argument('den'),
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
        const degree = this.#optional(element, 'deg', isOn(properties, 'degHide', false));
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
        const sub = this.#optional(element, 'sub', isOn(properties, 'subHide', false));
        const sup = this.#optional(element, 'sup', isOn(properties, 'supHide', false));
        const sign = value('chr', '∫');
        const usual = /[∫-∳]/.test(sign) ? 'subSup' : 'undOvr';
        return {
          kind: 'operator',
          font,
          sign,
          ...(sub && { sub }),
          ...(sup && { sup }),
          body: argument('e'),
          limitsAround: value('limLoc', usual) === 'undOvr',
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
        };
      case 'm': {
        const rows = children(element, 'mr').map(row =>
          children(row, 'e').map(cell => this.#filled(cell, font)),
        );
        return { kind: 'matrix', font, rows };
      }
      case 'eqArr':
        return { kind: 'array', font, rows: all() };
      default:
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

const isEmpty = (node: MathNode): node is MathRow => node.kind === 'row' && node.items.length === 0;

/** How many places an element takes among its argument's items. */
function itemLength(element: XmlNode): number {
  if (element.name === 'r') {
    const text = child(element, 't')?.children.map(each => each.text);
    return Array.from(text?.join('') ?? '').length;
  }
  return argumentsOf[element.name]?.some(name => child(element, name)) ? 1 : 0;
}

/** A sign of the structure. One that is there without a value is none at all. */
function signOf(properties: XmlNode | undefined, name: string, usual: string): string {
  const element = child(properties, name);
  return element ? (attrIfAny(element, 'val') ?? '') : usual;
}

function isOn(properties: XmlNode | undefined, name: string, usual: boolean): boolean {
  const element = child(properties, name);
  return element ? (booleanAttr(element, 'val') ?? true) : usual;
}

const hiddenSides = { top: 'hideTop', bottom: 'hideBot', left: 'hideLeft', right: 'hideRight' } as const;
const strikes = {
  level: 'strikeH',
  upright: 'strikeV',
  rising: 'strikeBLTR',
  falling: 'strikeTLBR',
} as const;

const borderLines = (properties: XmlNode | undefined): readonly BorderLine[] => [
  ...(Object.keys(hiddenSides) as (keyof typeof hiddenSides)[]).filter(
    side => !isOn(properties, hiddenSides[side], false),
  ),
  ...(Object.keys(strikes) as (keyof typeof strikes)[]).filter(line =>
    isOn(properties, strikes[line], false),
  ),
];
