// The font in which text is measured and painted: raised text made smaller, letters kerned only where a run asks for it.
import { remembered } from '#core/lists/remembered.ts';
import type { Font } from '#docx/model/font.ts';
import type { SceneFont } from '#types/scene.ts';

/** Raised and lowered text: its size, and how far it stands from the baseline, as shares of the run's size. */
const SCRIPT_SCALE = 0.65;
const RAISED = 0.35;
const LOWERED = 0.14;

interface DrawnFont {
  readonly font: SceneFont;
  readonly shift: number;
}

/** The font that is measured and painted: letters are kerned only where the run asks for it. */
export const drawnFont = remembered((font: Font): DrawnFont => {
  const { verticalAlign, underlineStyle, size } = font;
  const isScript = verticalAlign === 'superscript' || verticalAlign === 'subscript';
  const shift =
    verticalAlign === 'superscript' ? -RAISED * size : verticalAlign === 'subscript' ? LOWERED * size : 0;
  return {
    font: {
      ...font,
      size: isScript ? size * SCRIPT_SCALE : size,
      kerning: font.kerning ?? false,
      ...(underlineStyle && font.underline === true && { underline: underlineStyle }),
    },
    shift,
  };
});
