// The fields of a line of text.

export type SplitOptions =
  | {
      readonly kind: 'delimited';
      /** Each of these characters ends a field. */
      readonly delimiters: string;
      /** Fields within these may hold delimiters; "" for none. */
      readonly qualifier: string;
      /** Several delimiters in a row count as one. */
      readonly consecutive: boolean;
    }
  /** The text is cut after so many characters. */
  | { readonly kind: 'fixed'; readonly breaks: readonly number[] };

export function splitText(text: string, options: SplitOptions): readonly string[] {
  return options.kind === 'fixed' ? fixedFields(text, options.breaks) : delimitedFields(text, options);
}

function fixedFields(text: string, breaks: readonly number[]): readonly string[] {
  // Counting by grapheme keeps a break from falling inside a character made of several code
  // points.
  const characters = Array.from(new Intl.Segmenter().segment(text), ({ segment }) => segment);
  // Duplicate breaks, and those at 0 or at or beyond the end, would only cut off empty fields. The
  // sort lets each cut end the field that the one before it starts: breaks 4, 2, 2 on "abcdef"
  // give "ab", "cd", "ef".
  const cuts = [...new Set(breaks)]
    .filter(at => at > 0 && at < characters.length)
    .sort((one, other) => one - other);
  return [0, ...cuts].map((from, at) =>
    characters
      .slice(from, cuts[at] ?? characters.length)
      .join('')
      .trim(),
  );
}

function delimitedFields(
  text: string,
  { delimiters, qualifier, consecutive }: Extract<SplitOptions, { kind: 'delimited' }>,
): readonly string[] {
  const fields: string[] = [];
  let field = '';
  let isQuoted = false;
  let begins = true;
  // False at the start, so a leading delimiter still yields an empty first field when consecutive
  // ones are merged: ",,a" gives "" and "a".
  let afterDelimiter = false;
  for (let at = 0; at < text.length; at++) {
    const character = text[at];
    const isQualifier = qualifier !== '' && character === qualifier;
    // Must come before the next branch, which would take the first of two qualifiers for the
    // closing one.
    if (isQuoted && isQualifier && text[at + 1] === qualifier) {
      field += qualifier;
      at++;
    } else if (isQualifier && (isQuoted || begins)) {
      isQuoted = !isQuoted;
      begins = false;
      // A quoted empty field thus survives merging: in `a,"",b` the second comma ends a field of
      // its own.
      afterDelimiter = false;
    } else if (!isQuoted && delimiters.includes(character)) {
      if (!(consecutive && afterDelimiter)) fields.push(field);
      field = '';
      begins = true;
      afterDelimiter = true;
    } else {
      field += character;
      begins = false;
      afterDelimiter = false;
    }
  }
  return [...fields, field];
}
