// Counts words as presentations report them.

const east = /[\p{Script=Han}\p{Script=Hiragana}\p{Script=Katakana}\p{Script=Hangul}]/u;

/** A Chinese, Japanese or Korean character is a word, and so is punctuation at either end of one: "(word)" is three. */
export function countWords(text: string): number {
  let count = 0;
  for (const token of text.split(/\s+/)) {
    if (!east.test(token)) {
      count += countRun(token);
      continue;
    }
    for (const run of token.split(new RegExp(east.source, 'gu'))) count += countRun(run);
    count += token.match(new RegExp(east.source, 'gu'))!.length;
  }
  return count;
}

function countRun(run: string): number {
  if (run === '') return 0;
  const [starts, ends] = [/^\p{P}/u.test(run), /\p{P}$/u.test(run)];
  if (!starts && !ends) return 1;
  return /^\p{P}+$/u.test(run) ? 1 : 1 + Number(starts) + Number(ends);
}
