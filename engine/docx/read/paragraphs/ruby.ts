// Phonetic guides: small text above a run's own.
import { child, children, numberAttr, textContent, type XmlNode } from '#core/xml/node.ts';
import type { Font } from '#docx/model/font.ts';
import type { RubyGuide } from '#docx/model/run.ts';
import type { WordFont } from '#docx/read/fonts/word-font.ts';
import { valOf } from '#docx/read/markup.ts';
import type { StoryScope } from '#docx/read/reader-state.ts';

/**
 * Reads a ruby element into the guide that is drawn above its base text. Each run of the guide
 * gets its font from the base font and its own properties, is cut into pieces by look, and then
 * takes the guide's common size. An alignment outside this set becomes `center`.
 */
const ALIGNMENTS: ReadonlySet<string> = new Set([
  'distributeLetter',
  'distributeSpace',
  'left',
  'right',
  'rightVertical',
]);

export function readRuby(
  ruby: XmlNode,
  story: StoryScope,
  base: WordFont,
  background: string | undefined,
): RubyGuide {
  const props = child(ruby, 'rubyPr');
  // Stored in half-points: 10 means 5 points. With 0, or no size at all, the pieces keep the size
  // of their own fonts.
  const size = numberAttr(child(props, 'hps'), 'val', 0) / 2;
  const align = valOf(props, 'rubyAlign') ?? '';
  const sized = (font: Font) => (size > 0 ? { ...font, size } : font);
  const runs = children(child(ruby, 'rt'), 'r').flatMap(run => {
    const font = story.styles.run(base, child(run, 'rPr'));
    const text = children(run, 't').map(textContent).join('');
    return story.looks
      .of(font, background)
      .pieces(text)
      .filter(piece => piece.text !== '')
      .map(piece => ({ text: piece.text, font: sized(piece.font) }));
  });
  // A guide without text still gets a font, made from the base.
  return {
    text: runs.map(run => run.text).join(''),
    font: runs[0]?.font ?? sized(story.looks.of(base, background).font),
    runs,
    raise: numberAttr(child(props, 'hpsRaise'), 'val', 0) / 2,
    align: ALIGNMENTS.has(align) ? (align as RubyGuide['align']) : 'center',
  };
}
