// The letters of selected text boxes, as the tools for drawn objects know them.
import { isTextBox } from '#docx/edit/document/story-name.ts';
import type { TextDetails } from '#docx/edit/format/format-at.ts';
import { formatText } from '#docx/edit/format/format-text.ts';
import { paintLetters } from '#docx/edit/format/painted-letters.ts';
import { outlineDashes } from '#docx/edit/format/text-look.ts';
import type { ColorsBySlot } from '#drawing/colors/color-text.ts';
import type { Reflection } from '#drawing/model/effects.ts';
import type { CharacterLook } from '#drawing/model/text.ts';
import type { LetterPaint } from '#pages/shared/objects/commands/letter-commands.ts';
import type { WordEditor } from '#pages/word/word-editor.ts';
import { dashOf } from '#painting/shapes/line-paint.ts';
import type { TextReflection } from '#types/scene.ts';

/** Of all selected boxes, or what is selected in the one where somebody writes. Nothing where no object holds text. */
export function boxLetters(view: WordEditor, colors: ColorsBySlot): LetterPaint | undefined {
  // With no selected object that holds text, the story being edited decides: letters can still be
  // painted while the cursor is inside a text box.
  const { texts } = view.objects;
  if (texts.length === 0 && !isTextBox(view.session.document.story)) return undefined;
  const { color, details } = view.format.now.text;
  return {
    enabled: view.mayEdit,
    look: lookOf(color, details),
    colors,
    isPlain: true,
    // Takes only the properties to change. One command is built from them and used for either
    // target: the current selection when no boxes are selected, or else the whole text of each
    // selected box.
    change(step, look) {
      // What is named without a value goes.
      const change = Object.fromEntries(Object.entries(look).map(([key, value]) => [key, value ?? null]));
      const command = formatText(paintLetters(change, colors));
      if (texts.length === 0) view.edit(step, command);
      else
        view.editStories(
          step,
          texts.map(story => ({ story, command, isWhole: true })),
        );
    },
  };
}

/**
 * Numbers pass over as they are, only under the names of the drawing model. A reflection without
 * an alignment counts as 'b'.
 */
const reflectionOf = (seen: TextReflection): Partial<Reflection> => ({
  blurPt: seen.blurRadius,
  distancePt: seen.distance,
  directionDeg: seen.direction,
  fadeDirectionDeg: seen.fadeDirection,
  startOpacity: seen.startOpacity,
  startPosition: seen.startPosition,
  endOpacity: seen.endOpacity,
  endPosition: seen.endPosition,
  scaleX: seen.scaleX,
  scaleY: seen.scaleY,
  skewXDeg: seen.skewX,
  skewYDeg: seen.skewY,
  alignment: (seen.alignment ?? 'b') as Reflection['alignment'],
});

/**
 * Goes the opposite way to change: from the formatting found in the text to the look that the
 * tools show.
 */
function lookOf(color: string | undefined, { effects }: TextDetails): CharacterLook {
  const { textOutline: line, gradientFill: gradient, noFill, glow, reflection } = effects;
  // The outline carries its dash pattern but not the pattern's name. Each known name is turned
  // into a pattern at the same line width until one matches. Comparing as strings lets two
  // separate lists with equal numbers match. Without a match the look names no dash.
  const dash =
    line && outlineDashes.find(name => String(dashOf({ dashStyle: name }, line.width)) === String(line.dash));
  // Spreading undefined or false adds no key, so an effect that isn't there is absent from the
  // look instead of being present without a value. The gradient's angle is compared with undefined
  // because 0 is a real angle. An outline without a plain color shows the first stop of its
  // gradient, or else black.
  return {
    ...(color && { color }),
    ...(noFill && { textNoFill: true }),
    ...(gradient && {
      textGradientFill: {
        gradientStops: gradient.stops,
        ...(gradient.angle !== undefined && { gradientAngle: gradient.angle }),
      },
    }),
    ...(line && {
      textOutlineColor: line.color ?? line.gradient?.stops[0]?.color ?? '#000000',
      textOutlineWidthPt: line.width,
      ...(dash && { textOutlineDash: dash }),
    }),
    ...((glow || reflection) && {
      textEffects: {
        ...(glow && { glow: { color: glow.color, radiusPt: glow.radius, opacity: glow.opacity } }),
        ...(reflection && { reflection: reflectionOf(reflection) }),
      },
    }),
  };
}
