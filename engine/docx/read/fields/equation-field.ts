// Equations of older documents, which a field's instruction draws and no result is stored of: `eq x = \f(1,2)`.
import type { XmlNode } from '#core/xml/node.ts';

const EQUATION = /^\s*eq\s+(?=\S)/i;

/** What the instruction draws, as stored equations say it; nothing for other fields. */
export function fieldEquation(code: string): XmlNode | undefined {
  const start = EQUATION.exec(code)?.[0].length;
  return start === undefined ? undefined : element('oMath', new CodeReader(code.trimEnd(), start).row(false));
}

type Items = readonly XmlNode[];
type Options = ReadonlyMap<string, string>;

const element = (
  name: string,
  children: Items = [],
  attributes: Readonly<Record<string, string>> = {},
): XmlNode => ({ name, attributes, children, text: '' });

const says = (name: string, val: string): XmlNode => element(name, [], { val });

/** Upright letters in the font of the text around. */
function letters(text: string): XmlNode {
  const content = { name: '#text', attributes: {}, children: [], text };
  return element('r', [element('rPr', [element('nor')]), element('t', [content])]);
}

/** What a command makes of its arguments. */
const commands: Readonly<Record<string, (parts: readonly Items[], options: Options) => Items>> = {
  a: (parts, options) => {
    const columns = Math.max(1, Number.parseInt(options.get('co') ?? '', 10) || 1);
    const rows = Array.from({ length: Math.ceil(parts.length / columns) }, (_, row) =>
      Array.from({ length: columns }, (_, at) => element('e', parts[row * columns + at] ?? [letters(' ')])),
    );
    return [
      element(
        'm',
        rows.map(row => element('mr', row)),
      ),
    ];
  },
  b: ([content = []], options) => {
    const both = options.get('bc');
    const begin = options.get('lc') ?? both ?? (options.has('rc') ? '' : '(');
    const end = options.get('rc') ?? (both && (closings[both] ?? both)) ?? (options.has('lc') ? '' : ')');
    return [
      element('d', [element('dPr', [says('begChr', begin), says('endChr', end)]), element('e', content)]),
    ];
  },
  // Moves on by some points without drawing anything.
  d: () => [],
  f: ([above = [], below = []]) => [element('f', [element('num', above), element('den', below)])],
  i: ([from = [], to = [], content = []], options) => {
    const sign =
      options.get('fc') ?? options.get('vc') ?? (options.has('su') ? '∑' : options.has('pr') ? '∏' : '∫');
    const place = says('limLoc', options.has('in') ? 'subSup' : 'undOvr');
    const limits = [element('sub', from), element('sup', to), element('e', content)];
    return [element('nary', [element('naryPr', [says('chr', sign), place]), ...limits])];
  },
  l: parts => parts.flatMap((part, at) => (at > 0 ? [letters(','), ...part] : part)),
  // The first one is seen best where several lie over one another.
  o: ([content = []]) => content,
  r: ([first = [], second]) => {
    const properties = second ? [] : [element('radPr', [says('degHide', '1')])];
    return [
      element('rad', [...properties, element('deg', second ? first : []), element('e', second ?? first)]),
    ];
  },
  x: ([content = []], options) => {
    const sides = { to: 'hideTop', bo: 'hideBot', le: 'hideLeft', ri: 'hideRight' };
    const named = Object.keys(sides).some(side => options.has(side));
    const hidden = Object.entries(sides).flatMap(([side, name]) =>
      named && !options.has(side) ? [says(name, '1')] : [],
    );
    return [element('borderBox', [element('borderBoxPr', hidden), element('e', content)])];
  },
};

const closings: Readonly<Record<string, string>> = { '(': ')', '[': ']', '{': '}', '<': '>' };

/** Nobody nests so deep; damage may. */
const deepest = 30;

class CodeReader {
  readonly #code: string;
  #at: number;
  #depth = 0;

  constructor(code: string, at: number) {
    this.#code = code;
    this.#at = at;
  }

  /** Text and commands up to the end, or of an argument up to its comma or bracket. */
  row(isArgument: boolean): Items {
    const items: XmlNode[] = [];
    let text = '';
    let open = 0;
    const flush = () => {
      if (text !== '') items.push(letters(text));
      text = '';
    };
    for (; this.#at < this.#code.length; this.#at++) {
      const sign = this.#code[this.#at]!;
      if (isArgument && open === 0 && /[,;)]/.test(sign)) break;
      const command = /^\\([abdfilorsx])(?![a-z])/i.exec(this.#code.slice(this.#at, this.#at + 3))?.[1];
      if (command && this.#depth < deepest) {
        flush();
        this.#at += 2;
        const options = this.#options();
        const parts = this.#arguments();
        if (command.toLowerCase() === 's') raise(items, parts, options);
        else items.push(...commands[command.toLowerCase()]!(parts, options));
        this.#at--;
      } else if (sign === '\\') text += this.#code[++this.#at] ?? '';
      else {
        if (sign === '(') open++;
        if (sign === ')') open--;
        text += sign;
      }
    }
    flush();
    return items;
  }

  /** Two letters each, with a number, or with a sign behind a backslash. */
  #options(): Options {
    const options = new Map<string, string>();
    const option = /\s*\\([a-z]{2})\s*(?:\\(.)|(-?\d*))/iy;
    for (;;) {
      option.lastIndex = this.#at;
      const found = option.exec(this.#code);
      if (!found) return options;
      const [whole, name = '', sign, number] = found;
      const takesSign = /^[lrbfv]c$/i.test(name);
      options.set(name.toLowerCase(), (takesSign ? sign : number) ?? '');
      // A backslash behind any other begins the next one.
      this.#at += sign !== undefined && !takesSign ? whole.lastIndexOf('\\') : whole.length;
    }
  }

  #arguments(): readonly Items[] {
    while (this.#code[this.#at] === ' ') this.#at++;
    if (this.#code[this.#at] !== '(') return [];
    const parts: Items[] = [];
    this.#depth++;
    do {
      this.#at++;
      parts.push(this.row(true));
    } while (/[,;]/.test(this.#code[this.#at] ?? ''));
    this.#depth--;
    this.#at++;
    return parts;
  }
}

/** Raised and lowered text belongs to the last letter or structure before it. */
function raise(items: XmlNode[], parts: readonly Items[], options: Options): void {
  const name = options.has('do') ? 'sub' : 'sup';
  const raised = element(name, parts.flat());
  const last = items.pop();
  const other = name === 'sub' ? 'sSup' : 'sSub';
  if (last?.name === other) {
    const [base, script] = last.children as readonly [XmlNode, XmlNode];
    items.push(element('sSubSup', [base, ...(name === 'sub' ? [raised, script] : [script, raised])]));
    return;
  }
  const text = last?.name === 'r' ? last.children[1]!.children[0]!.text : '';
  if (text.length > 1) items.push(letters(text.slice(0, -1)));
  const base = text ? letters(text.slice(-1)) : last;
  items.push(
    element(name === 'sub' ? 'sSub' : 'sSup', [element('e', base ? [base] : [letters('\u200b')]), raised]),
  );
}
