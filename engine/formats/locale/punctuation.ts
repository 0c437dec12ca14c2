// How a language writes numbers.

export interface Punctuation {
  readonly decimal: string;
  readonly group: string;
  readonly minus: string;
}

export const plainPunctuation: Punctuation = { decimal: '.', group: ',', minus: '-' };

const punctuations = new Map<string, Punctuation>([['en-US', plainPunctuation]]);

/** The punctuation of a language tag; that of en-US for a tag that the platform refuses. */
export function punctuationOf(locale: string): Punctuation {
  const found = punctuations.get(locale) ?? read(locale);
  punctuations.set(locale, found);
  return found;
}

function read(locale: string): Punctuation {
  try {
    const parts = new Intl.NumberFormat(locale, { useGrouping: true }).formatToParts(-1_234_567.5);
    const part = (type: Intl.NumberFormatPartTypes) => parts.find(each => each.type === type)?.value;
    // Some languages have a minus of their own; spreadsheets write the plain one everywhere.
    return { decimal: part('decimal') ?? '.', group: part('group') ?? ',', minus: '-' };
  } catch {
    return plainPunctuation;
  }
}
