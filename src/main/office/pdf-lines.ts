// The lines of a PDF's page. A line that is read from right to left lies in the file word by word, in any order.

/** A stretch of text as the reader of PDF files gives it. */
export interface PdfItem {
  readonly str: string;
  readonly dir: string;
  readonly width: number;
  readonly height: number;
  /** Its last two numbers tell where the text begins. */
  readonly transform: readonly number[];
  readonly hasEOL: boolean;
}

const backwards = /[\p{Script=Arabic}\p{Script=Hebrew}\p{Script=Syriac}\p{Script=Thaana}]/gu;
const forwards = /[\p{L}--[\p{Script=Arabic}\p{Script=Hebrew}\p{Script=Syriac}\p{Script=Thaana}]]/gv;

export function linesOf(items: readonly PdfItem[]): string[] {
  const lines: string[] = [];
  let line: PdfItem[] = [];
  for (const item of items) {
    line.push(item);
    if (!item.hasEOL) continue;
    lines.push(textOf(line));
    line = [];
  }
  return [...lines, textOf(line)];
}

function textOf(line: readonly PdfItem[]): string {
  const written = line.map(({ str }) => str).join('');
  const count = (letters: RegExp) => written.match(letters)?.length ?? 0;
  const isLevel = line.every(({ transform }) => transform[1] === 0 && transform[2] === 0);
  if (count(backwards) === 0 || !isLevel) return written;
  const words = line
    .filter(({ str }) => str.trim() !== '')
    .toSorted((one, other) => leftOf(one) - leftOf(other));
  const isBackwards = count(backwards) > count(forwards);
  const kept = isBackwards ? 'ltr' : 'rtl';
  const ordered = isBackwards ? words.toReversed() : words;
  return turned(ordered, ({ dir, str }) => dir === kept && /[\p{L}\p{N}]/u.test(str))
    .map((word, at, all) => (at > 0 && isApart(all[at - 1]!, word) ? ` ${word.str}` : word.str))
    .join('');
}

const leftOf = ({ transform }: PdfItem) => transform[4]!;

/** Neighbors of the other direction keep their order among themselves. */
function turned(words: readonly PdfItem[], isOther: (word: PdfItem) => boolean): readonly PdfItem[] {
  const next: PdfItem[] = [];
  let from = 0;
  for (const word of words) {
    if (isOther(word)) next.splice(from, 0, word);
    else next.push(word);
    if (!isOther(word)) from = next.length;
  }
  return next;
}

/** As a share of the text's height. */
const leastBlank = 0.12;

function isApart(one: PdfItem, other: PdfItem): boolean {
  const [left, right] = leftOf(one) < leftOf(other) ? [one, other] : [other, one];
  return leftOf(right) - leftOf(left) - left.width > leastBlank * Math.max(one.height, other.height);
}
