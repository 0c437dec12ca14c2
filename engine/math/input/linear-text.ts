// Writes equations on one line: what people read where no formula can be drawn, and what `readLinear` builds up again.
import { attrIfAny, child, childElements, children, type XmlNode } from '#core/xml/node.ts';
import { bareLetter, inAlphabet, plainLetter } from '#math/model/alphabets.ts';
import { addedContent, isStructure, removedContent } from '#math/model/structures.ts';
import { closers } from './brackets.ts';
import { isApart, productAtEnd } from './products.ts';
import { beginsOperand, functionAtEnd, functionNames, hasLimitBelow } from './symbols.ts';

/**
 * The text of an `oMath` element, or of several within another. `exact` also says what only a program reads: which signs are
 * plain text, and rare properties.
 */
export function linearText(equation: XmlNode, exact = false): string {
  const zones = zonesIn(equation);
  const writer = new LinearWriter(exact);
  return (zones.length > 0 ? zones : [equation]).map(zone => writer.text(zone)).join('\n');
}

const zonesIn = (node: XmlNode): readonly XmlNode[] =>
  node.name === 'oMath' ? [node] : node.children.flatMap(zonesIn);

interface Written {
  readonly text: string;
  /**
   * One letter, number or word; something that its own brackets hold together; what would take in letters behind it; or all up
   * to an operator.
   */
  readonly kind: 'text' | 'closed' | 'open' | 'greedy';
  /** A function's name with scripts: what comes behind it must not become its argument. */
  readonly isFunction?: boolean;
}

/** Signs that would mean something if they weren't marked as text. */
const meaningful = /[\\^_/(){}[\]|‖"#@&¦▒√∛∜┬┴■█▭□⟡¯▁⏞⏟〖〗├┤⟨⟩⌈⌉⌊⌋│⟦⟧⁄∕\u2061 ∑∏∐∫-∳⋀-⋃⨀-⨆\p{M}]/gu;

const oneWord = /^[\p{L}\p{N}∞∂∇]+(?:[.,]\p{N}+)*[!′″‴]*$/u;
const oneOperand = /^(?:[+\-−±∓]?(?:\p{N}+(?:[.,]\p{N}+)*|[\p{L}∞∂∇])|[^\p{N} ])$/u;
const beginsAsMore = /^[\p{L}\p{N}∞∂∇!′″‴(.,]/u;

/** Words in quotes, and upright letters in the brackets behind their name. */
const endsInMark = /(?:"|[^\\]\))$/;

const fractionSigns: Readonly<Record<string, string>> = { bar: '/', noBar: '¦', skw: '⁄', lin: '∕' };
const fenced = '()[]{}⟨⟩⌈⌉⌊⌋';

/** What the form of a structure says by itself. */
const said: Readonly<Record<string, readonly string[]>> = {
  bar: ['pos'],
  d: ['begChr', 'endChr'],
  m: ['mcs'],
  nary: ['chr', 'grow', 'subHide', 'supHide'],
};

class LinearWriter {
  readonly #exact: boolean;

  constructor(exact: boolean) {
    this.#exact = exact;
  }

  /** What a comma in a number means depends on the region, so a program reads such a number in brackets. */
  #isOne(pattern: RegExp, text: string): boolean {
    return pattern.test(text) && !(this.#exact && text.includes(','));
  }

  text(argument: XmlNode): string {
    return this.#joined(this.#parts(argument));
  }

  #parts(argument: XmlNode): readonly Written[] {
    const parts: Written[] = [];
    for (const each of childElements(argument)) {
      if (removedContent.has(each.name)) continue;
      if (addedContent.has(each.name)) parts.push(...this.#parts(each));
      else if (each.name === 'r') parts.push({ text: this.#run(each), kind: 'text' });
      else if (each.name === 'f')
        parts.push(
          this.#fraction(
            each,
            parts.findLast(({ text }) => text !== ''),
          ),
        );
      else if (isStructure(each.name)) parts.push(this.#structure(each, this.#joined(parts)));
    }
    return joinedWords(parts).map(part =>
      this.#exact && part.kind === 'text' ? { ...part, text: withPlainNames(part.text) } : part,
    );
  }

  /** A blank ends what would go on in the text behind it. */
  #joined(parts: readonly Written[]): string {
    return parts.reduce((text, part, at) => {
      const before = parts[at - 1];
      const isMore =
        before?.kind === 'greedy'
          ? !endsProduct(part.text)
          : before?.kind === 'open' && beginsAsMore.test(part.text);
      const isList =
        this.#exact && /\p{N}$/u.test(text) && before?.kind === 'greedy' && /^,(?:\p{N}|$)/u.test(part.text);
      const isCall =
        before?.isFunction ||
        (before?.kind === 'text' && functionAtEnd(before.text) && beginsOperand.test(part.text));
      return text + (isCall && this.#exact ? '〖〗' : isMore || isList ? ' ' : '') + part.text;
    }, '');
  }

  #run(run: XmlNode): string {
    const letters =
      child(run, 't')
        ?.children.map(each => each.text)
        .join('') ?? '';
    const look = children(run, 'rPr').find(
      each => child(each, 'scr') || child(each, 'sty') || child(each, 'nor'),
    );
    if (letters === '') return '';
    const isWords =
      look && child(look, 'nor') && !/^(?:0|false|off)$/.test(attrIfAny(child(look, 'nor'), 'val') ?? '');
    if (isWords) return this.#exact && !letters.includes('"') ? `"${letters}"` : letters;
    const style = attrIfAny(child(look, 'sty'), 'val') ?? 'i';
    const alphabet = attrIfAny(child(look, 'scr'), 'val') ?? 'roman';
    const isBold = style.startsWith('b');
    const shown = Array.from(inAlphabet(letters, alphabet, isBold), isBold ? bareLetter : plainLetter).join(
      '',
    );
    if (!this.#exact) return shown.replaceAll('\u2061', '');
    const escaped = shown.replace(meaningful, sign => `\\${sign}`);
    const upright = (word: string) => (functionNames.has(word) ? word : `\\mathrm(${word})`);
    return style === 'p' || style === 'b' ? escaped.replace(/\p{L}+/gu, upright) : escaped;
  }

  /** What stands right before a fraction would be read as part of it. */
  #fraction(node: XmlNode, before: Written | undefined): Written {
    const above = this.#argument(child(node, 'num'));
    const stated = attrIfAny(child(child(node, 'fPr'), 'type'), 'val');
    const sign = fractionSigns[stated ?? 'bar'] ?? '/';
    const isFirst =
      !before ||
      (before.kind === 'text' &&
        productAtEnd(before.text) === '' &&
        !endsInMark.test(before.text) &&
        !/\p{N},$/u.test(before.text));
    const apart = this.#exact ? `〖${this.#inside(child(node, 'num'))}〗` : ` ${above}`;
    return { text: `${isFirst ? above : apart}${sign}${this.#argument(child(node, 'den'))}`, kind: 'greedy' };
  }

  #structure(node: XmlNode, before: string): Written {
    const properties = child(node, `${node.name}Pr`);
    const value = (name: string, usual = '') => {
      const stated = child(properties, name);
      return stated ? (attrIfAny(stated, 'val') ?? '') : usual;
    };
    const part = (name: string) => child(node, name);
    const options = this.#options(node.name, properties);
    const open = (text: string): Written => ({ text, kind: 'open' });
    const greedy = (text: string): Written => ({ text, kind: 'greedy' });
    const closed = (text: string): Written => ({ text, kind: 'closed' });
    switch (node.name) {
      case 'sSub':
      case 'sSup':
      case 'sSubSup': {
        const base = this.#base(part('e'), before);
        const isBelow = part('sub') && hasLimitBelow(base);
        return {
          ...open((isBelow ? `〖${base}〗` : base) + this.#scripts(node)),
          isFunction: functionNames.has(base),
        };
      }
      case 'sPre':
        return open(`(${this.#scripts(node)})${this.#operand(part('e'))}`);
      case 'limLow':
      case 'limUpp': {
        const base = this.#base(part('e'), before);
        const sign = node.name === 'limLow' ? '┬' : '┴';
        return { ...open(base + sign + this.#operand(part('lim'))), isFunction: functionNames.has(base) };
      }
      case 'rad':
        return this.#root(node, value('degHide') !== '' || child(properties, 'degHide') !== undefined);
      case 'd': {
        const cells = children(node, 'e').map(each => this.text(each));
        return closed(this.#fences(value('begChr', '('), value('endChr', ')'), options + cells.join('│')));
      }
      case 'nary': {
        const sign = value('chr', '∫');
        const limits = ['sub', 'sup'].filter(name => !isOn(child(properties, `${name}Hide`)));
        const scripts = limits.map(name => `${name === 'sub' ? '_' : '^'}${this.#operand(part(name))}`);
        return greedy(`${sign}${options}${scripts.join('')}▒${this.#applied(part('e'))}`);
      }
      case 'func':
        return greedy(`${this.#name(part('fName'), before)}\u2061${this.#applied(part('e'))}`);
      case 'acc':
        return closed(`${this.#accented(part('e'), before)}${value('chr', '\u0302')}`);
      case 'bar':
        return closed(`${value('pos', 'bot') === 'top' ? '¯' : '▁'}(${this.#inside(part('e'))})`);
      case 'groupChr':
        return closed(`${value('chr', '⏟') === '⏞' ? '⏞' : '⏟'}${options}(${this.#inside(part('e'))})`);
      case 'm': {
        const rows = children(node, 'mr').map(row =>
          children(row, 'e')
            .map(cell => this.text(cell))
            .join('&'),
        );
        return closed(`■${options}(${rows.join('@')})`);
      }
      case 'eqArr':
        return this.#rows(node, options);
      default: {
        const sign = { borderBox: '▭', phant: '⟡' }[node.name] ?? '□';
        return closed(`${sign}${options}(${this.#inside(part('e'))})`);
      }
    }
  }

  #inside(argument: XmlNode | undefined): string {
    return argument ? this.text(argument) : '';
  }

  /** Equations below one another keep the signs at which they are aligned; a single one may have a number. */
  #rows(node: XmlNode, options: string): Written {
    const rows = children(node, 'e').map(row => this.text(row).replaceAll('\\&', '&'));
    const numbered = rows.length === 1 && /\\?#/.test(rows[0]!);
    if (numbered) return { text: rows[0]!.replace('\\#', '#'), kind: 'open' };
    return { text: `█${options}(${rows.join('@')})`, kind: 'closed' };
  }

  #root(node: XmlNode, mayHide: boolean): Written {
    const isHidden = mayHide && isOn(child(child(node, 'radPr'), 'degHide'));
    const degree = this.#inside(child(node, 'deg'));
    const body = child(node, 'e');
    if (isHidden || (degree === '' && !this.#exact)) {
      const text = this.#argument(body);
      return { text: `√${text}`, kind: text.endsWith(')') ? 'closed' : 'open' };
    }
    return { text: `√(${degree}&${this.#inside(body)})`, kind: 'closed' };
  }

  /** Behind a sign that takes a word or brackets, which it doesn't show. */
  #argument(argument: XmlNode | undefined): string {
    const parts = argument ? this.#parts(argument) : [];
    const text = this.#joined(parts);
    const [only] = parts;
    const isOne =
      parts.length === 1 &&
      (only!.kind === 'text'
        ? this.#isOne(oneWord, text) && !functionAtEnd(text)
        : only!.kind === 'closed'
          ? !text.startsWith('(')
          : isScript(argument!));
    return isOne ? text : `(${text})`;
  }

  /** Of scripts, which take a single letter or number. */
  #operand(argument: XmlNode | undefined): string {
    const parts = argument ? this.#parts(argument) : [];
    const text = this.#joined(parts);
    return parts.length === 1 && parts[0]!.kind === 'text' && this.#isOne(oneOperand, text)
      ? text
      : `(${text})`;
  }

  /** Of functions and large operators, which show the brackets behind them. */
  #applied(argument: XmlNode | undefined): string {
    const parts = argument ? this.#parts(argument) : [];
    const text = this.#joined(parts);
    const [only] = parts;
    const isFence = only?.kind === 'closed' && childElements(argument).some(each => each.name === 'd');
    const isOne =
      parts.length === 1 &&
      (only!.kind === 'text'
        ? this.#isOne(oneWord, text) && !functionAtEnd(text)
        : isFence || isScript(argument!));
    return isOne ? text : `〖${text}〗`;
  }

  /** What has scripts: a letter, a function's name, or something with brackets. */
  #base(argument: XmlNode | undefined, before: string): string {
    const parts = argument ? this.#parts(argument) : [];
    const text = this.#joined(parts);
    const isName = functionNames.has(text);
    const isLetter = /^[^\\]$/u.test(text) && !functionAtEnd(before + text);
    const isOne =
      parts.length === 1 && (parts[0]!.kind === 'text' ? isName || isLetter : parts[0]!.kind === 'closed');
    return isOne ? text : `〖${text}〗`;
  }

  /** An accent behind an operator belongs to what follows it. */
  #accented(argument: XmlNode | undefined, before: string): string {
    const base = this.#base(argument, before);
    return this.#exact && /^[+\-−±∓=<>,; ]$/.test(base) ? `〖${base}〗` : base;
  }

  /** Of a function, which may have limits or scripts itself. */
  #name(argument: XmlNode | undefined, before: string): string {
    const [only, ...others] = argument ? this.#parts(argument) : [];
    return only?.isFunction && others.length === 0 ? only.text : this.#base(argument, before);
  }

  #scripts(node: XmlNode): string {
    const scripts = [
      ['sub', '_'],
      ['sup', '^'],
    ] as const;
    return scripts
      .filter(([name]) => child(node, name))
      .map(([name, sign]) => sign + this.#operand(child(node, name)))
      .join('');
  }

  #fences(open: string, close: string, inner: string): string {
    const isUsual =
      open !== '' && fenced.indexOf(open) % 2 === 0 && close !== '' && fenced.indexOf(close) % 2 === 1;
    const areBars = open === close && /^[|‖]$/.test(open) && !inner.includes(open);
    if (isUsual || areBars) return open + inner + close;
    if (!this.#exact) return open + inner + close;
    return `├${open}${inner}┤${close}`;
  }

  #options(name: string, properties: XmlNode | undefined): string {
    if (!this.#exact) return '';
    const others = childElements(properties).filter(
      each => each.name !== 'ctrlPr' && !said[name]?.includes(each.name),
    );
    const written = others.map(each => {
      const value = attrIfAny(each, 'val');
      return value === undefined ? each.name : `${each.name}=${value}`;
    });
    return written.length > 0 ? `⟦${written.join(' ')}⟧` : '';
  }
}

/** Letters such as those of `sinα` are no function where nothing but text is stored. */
const withPlainNames = (text: string): string =>
  text.replace(/\\.|"[^"]*"|[A-Za-z]+(?=[^\P{L}A-Za-z]|\p{N})/gsu, word =>
    functionAtEnd(word) && /^[A-Za-z]/.test(word) ? `${word}〖〗` : word,
  );

function endsProduct(text: string): boolean {
  const [first = ''] = text;
  // Bars may begin brackets.
  return first === '' || (isApart(first) && !/^[|‖]$/.test(first)) || closers.includes(first);
}

const isOn = (flag: XmlNode | undefined): boolean =>
  flag !== undefined && !/^(?:0|false|off)$/i.test(attrIfAny(flag, 'val') ?? '');

/** Whether an argument is a letter with scripts, whose own brackets show. */
function isScript(argument: XmlNode): boolean {
  const [only, ...others] = childElements(argument).filter(each => !/Pr$/.test(each.name));
  return others.length === 0 && only !== undefined && /^s(?:Sub|Sup|SubSup)$/.test(only.name);
}

/** Neighboring runs are one text. */
function joinedWords(parts: readonly Written[]): readonly Written[] {
  const all: Written[] = [];
  for (const part of parts) {
    const last = all.at(-1);
    if (part.text === '') continue;
    if (part.kind === 'text' && last?.kind === 'text')
      all[all.length - 1] = { ...last, text: last.text + part.text };
    else all.push(part);
  }
  return all;
}
