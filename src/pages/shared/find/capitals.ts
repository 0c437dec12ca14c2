// Replaced words keep their capitals.

/** A text in small letters takes over the capitals of what it replaces, as in a defined term; one such as "[town]" stays. */
export function inCapitalsOf(found: string, text: string): string {
  if (text !== text.toLowerCase() || !/^\p{L}/u.test(text)) return text;
  const letters = found.match(/\p{L}/gu) ?? [];
  const isCapital = (letter: string | undefined) => letter !== undefined && letter !== letter.toLowerCase();
  if (letters.length > 1 && letters.every(isCapital)) return text.toUpperCase();
  return isCapital(/^\P{L}*(\p{L})/u.exec(found)?.[1])
    ? text.replace(/\p{L}/u, letter => letter.toUpperCase())
    : text;
}
