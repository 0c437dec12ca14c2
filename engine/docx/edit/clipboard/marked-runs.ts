// The words of a line of Markdown, and how they look.
import type { WebLook, WebRun } from '#docx/model/web-content.ts';

export const codeFont = 'Courier New';

interface Letter {
  readonly sign: string;
  readonly look: WebLook;
  readonly link?: string;
  /** No mark, whatever it looks like. */
  readonly isPlain?: true;
  /** A whole formula, in the place of one letter. */
  readonly isFormula?: true;
}

export function markedRuns(text: string): readonly WebRun[] {
  let letters = lettersOf(text);
  for (const [mark, look] of marks) letters = without(letters, mark, look);
  const runs: { text: string; look: WebLook; link?: string; formula?: 'inLine' }[] = [];
  let before: string | undefined;
  for (const { sign, link, look, isFormula } of letters) {
    const kind = isFormula ? undefined : JSON.stringify([link, Object.entries(look).sort()]);
    if (kind !== undefined && kind === before) runs.at(-1)!.text += sign;
    else
      runs.push({
        text: sign,
        look,
        ...(link !== undefined && { link }),
        ...(isFormula && { formula: 'inLine' }),
      });
    before = kind;
  }
  return runs;
}

const marks: readonly (readonly [mark: string, look: WebLook])[] = [
  ['**', { bold: true }],
  ['__', { bold: true }],
  ['*', { italic: true }],
  ['_', { italic: true }],
  ['~~', { strike: true }],
];

const tags: Readonly<Record<string, WebLook>> = {
  sub: { raised: 'subscript' },
  sup: { raised: 'superscript' },
  u: { underline: true },
  b: { bold: true },
  strong: { bold: true },
  i: { italic: true },
  em: { italic: true },
};

const signs: Readonly<Record<string, string>> = { amp: '&', lt: '<', gt: '>', quot: '"', nbsp: '\u00A0' };

/**
 * What isn't told by a pair of marks alone: formulas, escaped signs, code, links and the tags that models use. A formula
 * has no blank at its edges and no letter beside them: "from $5 to $10" is money.
 */
const special =
  /(?<![\p{L}\p{N}$])(\$\$?)(?![\s$])((?:\\.|[^\\$])*)(?<!\s)\1(?![\p{L}\p{N}$])|\\\((.+?)\\\)|\\([!-/:-@[-`{-~])|<br\s*\/?>|`([^`]+)`|\[([^\]]+)\]\(((?:https?:|mailto:)(?:[^\s()]|\([^\s()]*\))+)\)|<(sub|sup|u|b|strong|i|em)>(.*?)<\/\8>|&(amp|lt|gt|quot|nbsp);|(https?:\/\/[^\s<>()]*[^\s<>().,;:!?*~])/gu;

function lettersOf(text: string): readonly Letter[] {
  const letters: Letter[] = [];
  const add = (part: string, look: WebLook = {}, isPlain?: true) =>
    letters.push(...part.split('').map(sign => ({ sign, look, ...(isPlain && { isPlain }) })));
  let end = 0;
  for (const found of text.matchAll(special)) {
    const [whole, , between, inBrackets, escaped, code, shown, address, tag, inner, name, bare] = found;
    add(text.slice(end, found.index));
    end = found.index + whole.length;
    const latex = between ?? inBrackets;
    if (latex) letters.push({ sign: latex.trim(), look: {}, isPlain: true, isFormula: true });
    else if (address) letters.push(...lettersOf(shown!).map(letter => ({ ...letter, link: address })));
    else if (tag)
      letters.push(
        ...lettersOf(inner!).map(letter => ({ ...letter, look: { ...letter.look, ...tags[tag] } })),
      );
    else if (bare)
      letters.push(...bare.split('').map(sign => ({ sign, look: {}, link: bare, isPlain: true }) as const));
    else if (code) add(code, { family: codeFont }, true);
    else add(escaped ?? (name ? signs[name]! : '\n'), {}, true);
  }
  add(text.slice(end));
  return letters;
}

/**
 * What stands between two marks gets the look, and the marks go. A mark opens before a sign and closes behind one, so
 * that "5 * 3 * 2" stays; two marks that touch end the search, so that "****" stays. Lines below are part of names.
 */
function without(given: readonly Letter[], mark: string, look: WebLook): readonly Letter[] {
  let letters = given;
  const text = () => letters.map(({ sign, isPlain }) => (isPlain ? '\uFFFC' : sign)).join('');
  const isSign = (at: number) => /\S/.test(letters[at]?.sign ?? ' ');
  const isFree = (at: number) => !mark.startsWith('_') || !/[\p{L}\p{N}_]/u.test(letters[at]?.sign ?? ' ');
  const next = (from: number, fits: (at: number) => boolean) => {
    const all = text();
    let at = all.indexOf(mark, from);
    while (at >= 0 && !fits(at)) at = all.indexOf(mark, at + 1);
    return at;
  };
  for (let from = 0; ; ) {
    const open = next(from, at => isSign(at + mark.length) && isFree(at - 1));
    const close = open < 0 ? -1 : next(open + mark.length, at => isSign(at - 1) && isFree(at + mark.length));
    if (close < 0 || close === open + mark.length) return letters;
    letters = [
      ...letters.slice(0, open),
      ...letters
        .slice(open + mark.length, close)
        .map(letter => ({ ...letter, look: { ...letter.look, ...look } })),
      ...letters.slice(close + mark.length),
    ];
    from = close - mark.length;
  }
}
