// Cuts rich text of other programs (RTF) into its words, signs and braces.

export type RtfToken =
  | { readonly kind: 'open' | 'close' }
  | { readonly kind: 'word'; readonly word: string; readonly param?: number }
  /** `*`, or an escaped sign. */
  | { readonly kind: 'symbol'; readonly sign: string }
  | { readonly kind: 'byte'; readonly byte: number }
  | { readonly kind: 'text'; readonly text: string };

const token = /([{}])|\\([a-z]+)(-?\d+)? ?|\\'([0-9a-f]{2})|\\([^a-z'])|([^{}\\\r\n]+)|[\r\n\\]/giy;

/** Bytes that a `\bin` word announces are passed over; whatever can't be read is, too. */
export function* rtfTokens(rtf: string): Generator<RtfToken> {
  token.lastIndex = 0;
  for (let at = 0; at < rtf.length; ) {
    token.lastIndex = at;
    const found = token.exec(rtf)!;
    at = token.lastIndex;
    const [, brace, word, param, byte, sign, text] = found;
    if (brace) yield { kind: brace === '{' ? 'open' : 'close' };
    else if (word === 'bin') at += Math.max(0, Number(param ?? 0));
    else if (word) yield { kind: 'word', word, ...(param !== undefined && { param: Number(param) }) };
    else if (byte) yield { kind: 'byte', byte: Number.parseInt(byte, 16) };
    else if (sign === '\n' || sign === '\r') yield { kind: 'word', word: 'par' };
    else if (sign) yield { kind: 'symbol', sign };
    else if (text) yield { kind: 'text', text };
  }
}
