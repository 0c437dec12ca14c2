// A deck's outline as rich text, whose headings word processors take as the levels of an outline.
import type { OutlineLine, OutlineSlide } from './outline.ts';

const deepest = 9;
/** Half points. */
const [titleSize, textSize] = [28, 22];
const twipsPerLevel = 360;

/** The file is plain ASCII; all other characters stand in it by their numbers. */
export function outlineRichText(slides: readonly OutlineSlide[]): string {
  const levels = Array.from(
    { length: deepest },
    (_, level) => `{\\s${level + 1}${look(level)} heading ${level + 1};}`,
  );
  const lines = slides.flatMap(({ title, lines: body }): OutlineLine[] => [
    { text: title, level: 0 },
    ...body.map(({ text, level }) => ({ text, level: level + 1 })),
  ]);
  const paragraphs = lines.map(({ text, level: asked }) => {
    const level = Math.min(asked, deepest - 1);
    return `\\pard\\plain\\s${level + 1}${look(level)} ${escaped(text)}\\par`;
  });
  return [
    '{\\rtf1\\ansi\\ansicpg1252\\deff0\\uc1{\\fonttbl{\\f0 Calibri;}}',
    `{\\stylesheet${levels.join('')}}`,
    ...paragraphs,
    '}',
  ].join('\n');
}

const look = (level: number): string =>
  `\\outlinelevel${level}\\li${level * twipsPerLevel}\\f0\\fs${level === 0 ? `${titleSize}\\b` : textSize}`;

const escaped = (text: string): string =>
  text.replace(/[\\{}]|[^\x20-\x7e]/g, character => {
    if (character === '\t') return '\\tab ';
    if ('\\{}'.includes(character)) return `\\${character}`;
    const code = character.charCodeAt(0);
    return code < 0x20 ? ' ' : `\\u${code > 0x7fff ? code - 0x10000 : code}?`;
  });
