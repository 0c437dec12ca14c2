// Writes equations as LaTeX does.
import { attrIfAny, child, childElements, children, type XmlNode } from '#core/xml/node.ts';
import { bareLetter, inAlphabet, plainLetter } from '#math/model/alphabets.ts';
import { addedContent, isStructure, removedContent } from '#math/model/structures.ts';
import { functionNames, isIntegral, nameOfSymbol } from './symbols.ts';

/** The text of an `oMath` element. */
export const latexText = (equation: XmlNode): string => joined(partsOf(equation));

/**
 * One string comes back per run or structure, so that `joined` can see where a command meets a
 * letter. Removed content gives nothing; added content is opened recursively, and its parts stand
 * among those around it.
 */
const partsOf = (argument: XmlNode | undefined): readonly string[] =>
  childElements(argument).flatMap(each => {
    if (removedContent.has(each.name)) return [];
    if (addedContent.has(each.name)) return partsOf(each);
    if (each.name === 'r') return [letters(each)];
    return isStructure(each.name) ? [structureText(each)] : [];
  });

/** A command's name ends before a letter. */
const joined = (parts: readonly string[]): string =>
  parts.reduce(
    (text, part) =>
      text + (/\\[a-zA-Z]+$/.test(text) && /^[a-zA-Z]/.test(bareLetter(part)) ? ' ' : '') + part,
    '',
  );

/**
 * Turns one run into LaTeX in three steps: text marked `nor` becomes `\text`, a text that is
 * exactly a function's name becomes its command, and the rest goes sign by sign through
 * `signText`.
 */
function letters(run: XmlNode): string {
  const text =
    child(run, 't')
      ?.children.map(each => each.text)
      .join('') ?? '';
  // A run may hold several `rPr` elements; the first that has `scr`, `sty` or `nor` decides the
  // look.
  const look = children(run, 'rPr').find(
    each => child(each, 'scr') || child(each, 'sty') || child(each, 'nor'),
  );
  // Signs that LaTeX would take as syntax are escaped here, since this path doesn't reach
  // `signText`: `50%` becomes `\text{50\%}`.
  if (look && child(look, 'nor')) return `\\text{${text.replace(/[%&#_{}$\\]/g, '\\$&')}}`;
  const style = attrIfAny(child(look, 'sty'), 'val') ?? 'i';
  const isBold = style.startsWith('b');
  // Bold letters are reduced to bare ones before the lookup, so a bold `sin` still becomes `\sin`;
  // `isBold` goes to `inAlphabet` separately.
  const plain = isBold ? Array.from(text, bareLetter).join('') : text;
  if (functionNames.has(plain)) return `\\${plain}`;
  const shown = inAlphabet(plain, attrIfAny(child(look, 'scr'), 'val') ?? 'roman', isBold);
  const written = (piece: string) => joined(Array.from(piece, letter => signText(plainLetter(letter))));
  if (style !== 'p') return written(shown);
  // The capturing group keeps the Latin words in the result at odd positions. Upright `2kg` splits
  // into `2`, `kg` and an empty text, and gives `2\mathrm{kg}`.
  const pieces = shown.split(/([A-Za-z]+)/);
  return joined(pieces.map((piece, at) => (at % 2 ? `\\mathrm{${piece}}` : written(piece))));
}

function signText(sign: string): string {
  if (/^[%&#_{}$]$/.test(sign)) return `\\${sign}`;
  if (sign === '−') return '-';
  // Function application is an invisible sign; the command and the braces already show it in
  // LaTeX.
  if (sign === '\u2061') return '';
  // Printable ASCII stands for itself and is never looked up, apart from the backslash, which the
  // two ranges leave out. A sign without a name is written unchanged.
  const name = /^[\x20-\x5b\x5d-\x7e]$/.test(sign) ? undefined : nameOfSymbol(sign);
  return name ? `\\${name}` : sign;
}

/**
 * The keys are the opening and the closing sign put together, as `fencedText` looks them up. A
 * pair that isn't listed keeps its fences around a plain `matrix`.
 */
const environments: Readonly<Record<string, string>> = {
  '()': 'pmatrix',
  '[]': 'bmatrix',
  '{}': 'Bmatrix',
  '||': 'vmatrix',
  '‖‖': 'Vmatrix',
};
const accentNames: Readonly<Record<string, string>> = {
  '\u0302': 'hat',
  '\u0303': 'tilde',
  '\u0305': 'bar',
  '\u0304': 'bar',
  '\u20d7': 'vec',
  '\u0307': 'dot',
  '\u0308': 'ddot',
  '\u030c': 'check',
  '\u0306': 'breve',
  '\u0301': 'acute',
  '\u0300': 'grave',
};

/**
 * Writes one structure by its element name. Arguments go back through `partsOf`, so nesting is
 * handled by recursion, and an element without a case of its own keeps only its `e`.
 */
function structureText(node: XmlNode): string {
  const properties = child(node, `${node.name}Pr`);
  // A missing property gives the usual value, but one that is there without `val` gives an empty
  // text. For `begChr` the first means `(` and the second no fence at all.
  const value = (name: string, usual: string) => {
    const stated = child(properties, name);
    return stated ? (attrIfAny(stated, 'val') ?? '') : usual;
  };
  // A flag that is there without a value counts as set; only `0`, `false` and `off` switch it off,
  // in upper or lower case.
  const isSet = (name: string) => {
    const flag = child(properties, name);
    return flag !== undefined && !/^(?:0|false|off)$/i.test(attrIfAny(flag, 'val') ?? '');
  };
  const part = (name: string) => joined(partsOf(child(node, name)));
  const braced = (name: string) => `{${part(name)}}`;
  const scripts = (names: readonly string[]) =>
    names
      .filter(name => child(node, name) && !isSet(`${name}Hide`))
      .map(name => `${name === 'sup' ? '^' : '_'}${braced(name)}`)
      .join('');
  switch (node.name) {
    case 'f': {
      const type = value('type', 'bar');
      if (type === 'noBar') return `{${part('num')} \\atop ${part('den')}}`;
      return type === 'lin' ? `${braced('num')}/${braced('den')}` : `\\frac${braced('num')}${braced('den')}`;
    }
    case 'sSub':
    case 'sSup':
    case 'sSubSup': {
      const base = part('e');
      // One character, one command or a text in parentheses can carry scripts as it is; the rest
      // needs braces, or the script would hang on its last letter: `ab` squared is `{ab}^{2}`. The
      // `u` flag makes a letter beyond the basic plane count as one character.
      return `${/^(?:.|\\[a-zA-Z]+|\(.*\))$/su.test(base) ? base : `{${base}}`}${scripts(['sub', 'sup'])}`;
    }
    case 'sPre':
      // The empty group carries the scripts, so they don't attach to what was written before.
      return `{}${scripts(['sub', 'sup'])}${braced('e')}`;
    case 'rad':
      return isSet('degHide') || part('deg') === ''
        ? `\\sqrt${braced('e')}`
        : `\\sqrt[${part('deg')}]${braced('e')}`;
    case 'd':
      return fencedText(node, value('begChr', '('), value('endChr', ')'));
    case 'nary': {
      const sign = value('chr', '∫');
      const usual = isIntegral(sign) ? 'subSup' : 'undOvr';
      const location = value('limLoc', usual);
      // The position is written only where it differs from the sign's usual one: an integral with
      // `undOvr` gets `\limits`, a sum with `subSup` gets `\nolimits`.
      const limits = location === usual ? '' : location === 'undOvr' ? '\\limits' : '\\nolimits';
      return `${signText(sign)}${limits}${scripts(['sub', 'sup'])}${braced('e')}`;
    }
    case 'func':
      return `${part('fName')}${braced('e')}`;
    case 'limLow':
    case 'limUpp': {
      const [base] = childElements(child(node, 'e'));
      const sign = node.name === 'limLow' ? '_' : '^';
      if (base?.name === 'groupChr') return `${part('e')}${sign}${braced('lim')}`;
      if (node.name === 'limUpp') return `\\overset${braced('lim')}${braced('e')}`;
      // `slice(1)` drops the backslash, so `\lim` is found as `lim` and takes a plain subscript.
      return functionNames.has(part('e').slice(1))
        ? `${part('e')}_${braced('lim')}`
        : `\\underset${braced('lim')}${braced('e')}`;
    }
    case 'acc':
      return `\\${accentNames[value('chr', '\u0302')] ?? 'hat'}${braced('e')}`;
    case 'bar':
      return `\\${value('pos', 'bot') === 'top' ? 'overline' : 'underline'}${braced('e')}`;
    case 'groupChr':
      return `\\${value('pos', 'bot') === 'top' ? 'overbrace' : 'underbrace'}${braced('e')}`;
    case 'm':
      return environment('matrix', node);
    case 'eqArr': {
      // By now `signText` has turned the `#` before the number into `\#`, which is why the pattern
      // looks for that: `a=b\#(1)` becomes `a=b\tag{1}`. With several rows the empty text can't
      // match, and they become `aligned`.
      const numbered = /^(.*)\\#\((.*)\)$/s.exec(children(node, 'e').length === 1 ? part('e') : '');
      return numbered ? `${numbered[1]}\\tag{${numbered[2]}}` : environment('aligned', node);
    }
    case 'borderBox':
      return `\\${isSet('strikeBLTR') ? 'cancel' : 'boxed'}${braced('e')}`;
    case 'phant':
      return value('show', '1') === '0' ? `\\phantom${braced('e')}` : braced('e');
    default:
      return braced('e');
  }
}

/**
 * A matrix has its cells in `mr` rows, whereas an equation array has one `e` per row with its
 * alignment marks in the text. `signText` has escaped those marks, so they are turned back into
 * `&`.
 */
function environment(name: string, node: XmlNode): string {
  const rows =
    node.name === 'm'
      ? children(node, 'mr').map(row =>
          children(row, 'e')
            .map(cell => joined(partsOf(cell)))
            .join(' & '),
        )
      : children(node, 'e').map(row => joined(partsOf(row)).replaceAll('\\&', '&'));
  return `\\begin{${name}}${rows.join(' \\\\ ')}\\end{${name}}`;
}

function fencedText(node: XmlNode, open: string, close: string): string {
  const cells = children(node, 'e');
  // A special environment is possible only if the brackets hold one cell with a single element in
  // it; `only` stays undefined otherwise.
  const [only, ...others] = cells.length === 1 ? childElements(cells[0]) : [];
  const around = environments[open + close];
  if (only && others.length === 0 && only.name === 'm' && around) return environment(around, only);
  if (only && others.length === 0 && only.name === 'eqArr' && open === '{' && close === '')
    return environment('cases', only);
  const inner = cells.map(each => joined(partsOf(each))).join('|');
  // Parentheses and square brackets stay plain around low content, as in `(x+1)`; a fraction, a
  // large operator or an environment inside calls for `\left` and `\right`, which grow with it.
  const isPlain = /^(?:\(\)|\[\])$/.test(open + close) && !/\\(?:frac|sum|int|prod|begin)/.test(inner);
  // `\left` and `\right` must come in pairs, so a missing fence is written as `.`, which shows
  // nothing.
  const sign = (fence: string) => (fence === '' ? '.' : signText(fence));
  // A fence written as a command would run into a letter behind it, so it gets a blank.
  const gap = (text: string) => (/\\[a-zA-Z]+$/.test(text) ? `${text} ` : text);
  return isPlain ? open + inner + close : `${gap(`\\left${sign(open)}`)}${inner}\\right${sign(close)}`;
}
