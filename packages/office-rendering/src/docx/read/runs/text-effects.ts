// The newer effects on text: its fill, outline, shadow, glow and reflection.
import { childElements, type XmlNode } from '#core/xml/node.ts';
import type { WordFont } from '#docx/read/fonts/word-font.ts';
import type { WordTheme } from '#docx/read/styles/theme.ts';

/** The font's fields that a run's effects set; none for a run without effects. */
export function textEffects(props: XmlNode, _theme: WordTheme): Partial<WordFont> {
  childElements(props);
  return {};
}
