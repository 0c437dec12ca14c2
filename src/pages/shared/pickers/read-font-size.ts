// What a person types as a font size.

/** Points in half steps from 1 to 1638, with a comma or a point; nothing for anything else. */
export function readFontSize(text: string): string | undefined {
  const size = Number(
    text
      .trim()
      .replace(',', '.')
      .replace(/\s*pt$/i, ''),
  );
  if (text.trim() === '' || !(size >= 1 && size <= 1638)) return undefined;
  return String(Math.round(size * 2) / 2);
}
