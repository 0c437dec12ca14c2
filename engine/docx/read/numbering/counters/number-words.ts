// Numbers in English words.

const BELOW_TWENTY =
  'zero one two three four five six seven eight nine ten eleven twelve thirteen fourteen fifteen sixteen seventeen eighteen nineteen'.split(
    ' ',
  );
const TENS = 'twenty thirty forty fifty sixty seventy eighty ninety'.split(' ');

/** 0 to 999,999 in lower case: "two thousand twenty-one". */
export function cardinalWords(value: number): string {
  if (value < 20) return BELOW_TWENTY[value]!;
  if (value < 100) {
    const units = value % 10;
    return `${TENS[Math.floor(value / 10) - 2]}${units ? `-${BELOW_TWENTY[units]}` : ''}`;
  }
  const [size, name] = value < 1000 ? [100, 'hundred'] : [1000, 'thousand'];
  const rest = value % size;
  return `${cardinalWords(Math.floor(value / size))} ${name}${rest ? ` ${cardinalWords(rest)}` : ''}`;
}

const IRREGULAR: Readonly<Record<string, string>> = {
  one: 'first',
  two: 'second',
  three: 'third',
  five: 'fifth',
  eight: 'eighth',
  nine: 'ninth',
  twelve: 'twelfth',
};

/** The same number as an ordinal: only the last word changes. */
export function ordinalWords(words: string): string {
  return words.replace(/[^ -]+$/, last => {
    if (Object.hasOwn(IRREGULAR, last)) return IRREGULAR[last]!;
    return last.endsWith('y') ? `${last.slice(0, -1)}ieth` : `${last}th`;
  });
}

export const capitalized = (text: string): string => text.charAt(0).toUpperCase() + text.slice(1);

/** Field formats that write an amount in words, by their names in small letters; a sum of money has its cents as figures. */
export const amountWords: Readonly<Record<string, (amount: number) => string>> = {
  cardtext: amount => cardinalWords(Math.round(amount)),
  ordtext: amount => ordinalWords(cardinalWords(Math.round(amount))),
  dollartext: amount => {
    const cents = Math.round(amount * 100);
    return `${cardinalWords(Math.floor(cents / 100))} and ${String(cents % 100).padStart(2, '0')}/100`;
  },
};
