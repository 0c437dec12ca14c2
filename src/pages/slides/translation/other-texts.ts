// Texts of slides that aren't typed into shapes: those of charts and diagrams, and the speaker's notes.
import { first } from '#core/lossless/find.ts';
import { OfficePackage } from '#core/package/office-package.ts';
import { StagedParts } from '#core/package/staged-parts.ts';
import type { SlideEditor } from '#pages/slides/slide-editor.ts';
import type { SlideShape } from '#pptx/deck-model/shape.ts';
import type { Slide } from '#pptx/deck-model/slide.ts';
import type { DeckOperation } from '#pptx/edit/batch/operation-kinds.ts';
import { textsOfFrame } from '#pptx/edit/text/frame-texts.ts';
import { markedText, translatedLine } from './marked-text.ts';
import { linesOfNotes, notesOfLines } from './translated-notes.ts';

/**
 * The texts of one chart, one diagram or one slide's notes. `write` expects its answers at the
 * same positions as `texts`.
 */
export interface OtherTexts {
  readonly texts: readonly string[];
  /** Null leaves a text as it is. */
  readonly write: (texts: readonly (string | null)[], language: string) => DeckOperation;
}

export const holdsTexts = ({ chartData, diagram }: SlideShape) =>
  chartData !== undefined || diagram?.dataPart !== undefined;

/**
 * Every line of the notes is a text, even an empty one or one without words, so that a position in
 * `texts` is also the number of the line. Slides without notes give no entry.
 */
export function notesOf({ index: slideIndex, notes }: Slide): readonly OtherTexts[] {
  if (!notes?.text) return [];
  const lines = linesOfNotes(notes);
  const { lineBreaks } = notes.format ?? {};
  return [
    {
      texts: lines.map(line => markedText(line) ?? line.text),
      // The operation carries the whole notes, so lines without an answer are written too, just as
      // they were read. An empty answer counts like null.
      write: (next, lang) => ({
        type: 'slide.notes',
        slideIndex,
        ...notesOfLines(lines.map((line, at) => (next[at] ? translatedLine(line, next[at], lang) : line))),
        lang,
        ...(lineBreaks && { lineBreaks }),
      }),
    },
  ];
}

/** Of the charts and diagrams among these shapes, as the deck's thread has them with all edits. */
export async function framesOf(
  { session, editor }: SlideEditor,
  slides: readonly (readonly [Slide, readonly SlideShape[]])[],
): Promise<readonly OtherTexts[]> {
  // Copying slides is work for the deck's thread, so it is left out when no shape holds such
  // texts.
  const holding = slides.filter(([, shapes]) => shapes.some(holdsTexts));
  if (holding.length === 0) return [];
  const indexes = holding.map(([{ index }]) => index);
  // The edits are awaited before the copy is asked for, as the copy would otherwise lack the
  // latest of them.
  const file = await session.copySlides(await editor.applied(), indexes);
  const parts = file && new StagedParts(new OfficePackage(file));
  if (!parts) return [];
  // The names of parts in the package have no leading slash: `/ppt/a.xml` is looked up as
  // `ppt/a.xml`. A part that isn't there gives undefined and is never read.
  const tree = (part: string) => {
    const name = part.replace(/^\//, '');
    return parts.has(name) ? first(parts.read(name)) : undefined;
  };
  return holding.flatMap(([{ index: slideIndex }, shapes]) =>
    shapes.filter(holdsTexts).map(
      (shape): OtherTexts => ({
        texts: textsOfFrame(shape, tree).map(({ text }) => text),
        // Nulls go through to the operation, which keeps the positions of the texts. The language
        // isn't passed on here, unlike for notes.
        write: texts => ({ type: 'frame.texts', slideIndex, frameId: String(shape.id), texts }),
      }),
    ),
  );
}
