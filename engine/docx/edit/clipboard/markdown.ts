// Reads Markdown as people and models write it in passing: headings, lists, bold and italic words.
import type { WebItem, WebParagraph, WebRun } from './web-content.ts';

/** A line for each paragraph; several blank lines count as one. */
export function markdownBlocks(markdown: string): readonly WebParagraph[] {
  const lines = markdown.split(/\r\n|\r|\n/);
  const kept = lines.filter((line, at) => at === 0 || line.trim() !== '' || lines[at - 1]!.trim() !== '');
  let list = 0;
  let isOrdered: boolean | undefined;
  return kept.map(line => {
    const text = line.trimEnd();
    const heading = /^(#{1,3})\s+(.+)$/.exec(text);
    const entry = heading ? null : /^\s*(?:[-*•]|(\d+)[.)])\s+(.+)$/.exec(text);
    const kind = entry ? entry[1] !== undefined : undefined;
    // Entries of one kind below each other are one list.
    if (kind !== isOrdered) list++;
    isOrdered = kind;
    const item: WebItem | undefined = entry
      ? { list, level: 0, isOrdered: entry[1] !== undefined, ...(entry[1] && { start: Number(entry[1]) }) }
      : undefined;
    return {
      kind: 'paragraph',
      runs: markedRuns(heading?.[2] ?? entry?.[2] ?? text),
      ...(heading && { heading: heading[1]!.length }),
      ...(item && { item }),
    };
  });
}

interface Letter {
  readonly sign: string;
  readonly bold?: true;
  readonly italic?: true;
}

function markedRuns(text: string): readonly WebRun[] {
  const letters = without(
    without(
      text.split('').map(sign => ({ sign })),
      '**',
      'bold',
    ),
    '*',
    'italic',
  );
  const runs: { text: string; look: { bold?: true; italic?: true } }[] = [];
  for (const { sign, ...look } of letters) {
    const last = runs.at(-1);
    if (last && last.look.bold === look.bold && last.look.italic === look.italic) last.text += sign;
    else runs.push({ text: sign, look });
  }
  return runs;
}

/**
 * What stands between two marks gets the look, and the marks go. A mark opens before a sign and closes behind one, so
 * that "5 * 3 * 2" stays; two marks that touch end the search, so that "****" stays.
 */
function without(given: readonly Letter[], mark: string, look: 'bold' | 'italic'): readonly Letter[] {
  let letters = given;
  const text = () => letters.map(({ sign }) => sign).join('');
  const isSign = (at: number) => /\S/.test(letters[at]?.sign ?? ' ');
  const next = (from: number, fits: (at: number) => boolean) => {
    const all = text();
    let at = all.indexOf(mark, from);
    while (at >= 0 && !fits(at)) at = all.indexOf(mark, at + 1);
    return at;
  };
  for (let from = 0; ; ) {
    const open = next(from, at => isSign(at + mark.length));
    const close = open < 0 ? -1 : next(open + mark.length, at => isSign(at - 1));
    if (close < 0 || close === open + mark.length) return letters;
    letters = [
      ...letters.slice(0, open),
      ...letters.slice(open + mark.length, close).map(letter => ({ ...letter, [look]: true })),
      ...letters.slice(close + mark.length),
    ];
    from = close - mark.length;
  }
}
