// How characters look.
import { resolveColorText } from '#drawing/colors/color-text.ts';
import type { CharacterLook } from '#drawing/model/text.ts';
import { nextFontSize } from '#drawing/text/font-steps.ts';
import { chartLetters } from '#pages/charts/elements/chart-letters.ts';
import type { FontLook, LetterSource } from '#pages/shared/commands/font-commands.ts';
import { lettersOf } from '#pages/shared/diagrams/diagram-letters.ts';
import type { SlideTools } from '#pages/slides/slide-tools.ts';
import { lookAt } from '#pages/slides/typing/edit-lines.ts';
import { changeCharacters, isPartSelected, textLookOf } from '#pages/slides/typing/text-format.ts';
import { fontLook } from '#pptx/edit/text/runs/font-look.ts';
import { clearedLook } from '#pptx/edit/text/runs/line-runs.ts';
import { drawnSize } from '#text/paragraphs/paragraph-spans.ts';
import { tr } from '#types/tr.ts';
import { surroundingsOf } from '#viewer/stage/slide-layers.ts';
import { changeCase } from './change-case.ts';

/**
 * Stands in for the size of runs that state none, so that growing and shrinking have a number to
 * start from.
 */
const usualSize = 18;

/** The change as runs of text state it. */
function lookOf(view: SlideTools, { size, ...look }: FontLook): Partial<CharacterLook> {
  // The ribbon shows sizes as drawn, after the text was shrunk to fit, while runs store them
  // unshrunk. With a part selected and a scale of 0.9, a chosen 18 is stored as 18 / 0.9 = 20.
  // Otherwise the size is stored as chosen. A change without a size stays without one.
  const { fontScale } = textLookOf(view) ?? { fontScale: 1 };
  // The rest of the text goes on shrinking, and what is selected with it.
  return fontLook({ ...look, size: size && size / (isPartSelected(view) ? fontScale : 1) });
}

function fontOf(view: SlideTools): FontLook {
  const { characters, paragraph, fontScale = 1 } = textLookOf(view) ?? {};
  // No text to describe gives an empty look, so the font controls have nothing to show.
  if (!characters) return {};
  // An equation lends its look to no text, but shows it where it stands alone.
  const alone = paragraph?.runs.every(run => run.equation) ? paragraph.runs[0] : undefined;
  // Later spreads win: the letters of the equation being edited, then those of a paragraph made of
  // equations alone, then the characters at the selection. A paragraph without runs also passes
  // `every`, but its first run is undefined and adds nothing.
  const look = { ...characters, ...alone, ...view.equations.letters };
  // A slide may have a theme other than the deck's, so names of theme colors are resolved against
  // the slide's surroundings where there is a slide.
  const { colors } = (view.slide ? surroundingsOf(view.deck, view.slide) : view.deck).theme;
  const { baseline = 0 } = look;
  return {
    family: look.fontName,
    size: Math.round(drawnSize(look, fontScale) * 10) / 10,
    bold: look.bold,
    italic: look.italic,
    underline: look.underline,
    strike: look.strikethrough,
    script: baseline < 0 ? 'sub' : baseline > 0 ? 'super' : 'none',
    color: resolveColorText(look.color, colors),
    highlight: resolveColorText(look.highlightColor, colors),
  };
}

/** Every run grows from its own size. */
const resized =
  (by: 1 | -1) =>
  ({ fontSize = usualSize }: CharacterLook) => ({ fontSize: nextFontSize(fontSize, by) });

/** Notes have bold, italic and underlined words. */
function noteLetters({ notes, readOnly }: SlideTools): LetterSource | undefined {
  // Undefined lets `fontSource` go on to the next source.
  if (!notes.hasFocus) return undefined;
  const nothing = () => undefined;
  return {
    enabled: false,
    switches: readOnly ? [] : ['bold', 'italic', 'underline'],
    font: notes.looks,
    // Only the names of the changed switches are passed on, not their values: notes turn each
    // named one over.
    change: (_, look) => notes.toggle(Object.keys(look)),
    resize: nothing,
    clear: nothing,
    changeCase: nothing,
  };
}

/** Those of the item whose row in a diagram's text pane has the keyboard. */
function rowLetters({ diagrams, slide }: SlideTools): LetterSource | undefined {
  // All three are needed: a slide, a chosen item and the keyboard in a text box of the pane. A
  // chosen item alone is not enough, as the keyboard may be elsewhere.
  const item = diagrams.chosen;
  if (!slide || item === undefined || !document.activeElement?.matches('.diagram-text textarea'))
    return undefined;
  const text = diagrams.facts()?.items.find(({ id }) => id === item)?.text;
  // Lines of the chosen item's own shapes come first, then those of the items above it, since a
  // shape may show the text of several items.
  const lines = [item, ...diagrams.itemsAbove].flatMap(shown =>
    slide.shapes.flatMap(each => (each.smartArtPointId === shown ? (each.textLines ?? []) : [])),
  );
  // The line with the item's exact text gives the look; failing that, the first line found. With
  // no lines at all, `lettersOf` gets undefined.
  const line = lines.find(each => each.text === text) ?? lines[0];
  return lettersOf(diagrams, { item }, line && lookAt(line, 0));
}

/**
 * The first source that answers takes over all controls, so the order is a ranking: notes, a
 * diagram's row, a chart, and last the text on slides.
 */
export const fontSource = (view: SlideTools): LetterSource =>
  noteLetters(view) ??
  rowLetters(view) ??
  chartLetters(view.charts) ?? {
    enabled: textLookOf(view) !== undefined && !view.readOnly,
    font: fontOf(view),
    change: (step, look) => {
      // Worked out once, before any run is touched, so that all runs get the same change and the
      // scale is read from the state before it.
      const change = lookOf(view, look);
      changeCharacters(view, step, () => change);
    },
    resize: by => changeCharacters(view, tr('Font Size'), resized(by)),
    clear: () => changeCharacters(view, tr('Clear Formatting'), (_, line) => clearedLook(line)),
    changeCase: to => changeCase(view, to),
  };
