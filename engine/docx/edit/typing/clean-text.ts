// Text from elsewhere as a document can hold it.

/** Line ends of every kind become U+000A; what XML has no place for goes, objects without their content too. */
export const cleanText = (text: string): string =>
  text
    .replace(/\r\n?|[\v\f]/g, '\n')
    .replace(/[^\t\n\u0020-\uD7FF\uE000-\uFFFB\uFFFD\u{10000}-\u{10FFFF}]/gu, '');
