// Has a script build slides, on the design of a template or behind those of a presentation, and gives the file.
import { linksOf } from '#pptx/building/package-links.ts';
import type { PptxBuilder } from '#pptx/building/pptx-builder.ts';
import { removeSlides } from '#pptx/building/remove-slides.ts';
import { deckLanguage } from '#pptx/edit/presentation/language.ts';
import { cacheDeckSlideNumbers } from '#pptx/edit/slides/slide-numbers.ts';
import { parsePptx } from '#pptx/reading/parse-pptx.ts';
import { saveDeck } from '#pptx/saving/save-deck.ts';
import type { MeasureText } from './html-slide/layout/inline.ts';
import { GenPresentation } from './presentation/gen-presentation.ts';
import { readableTexts } from './quality/readable-text.ts';
import type { ReadFile } from './slide/picture-source.ts';

export type BuildSlides = (deck: GenPresentation) => unknown;

export interface BuildOptions {
  /** Who is named as having changed the presentation. */
  readonly by: string;
  readonly readFile: ReadFile;
  readonly measure?: MeasureText | undefined;
  /** New slides go behind those that are there; else those were only examples of the design. */
  readonly keepsSlides?: boolean;
}

export interface BuiltDeck {
  readonly bytes: Uint8Array;
  /** What the script should hear of: texts without a place, slots that were filled twice. */
  readonly notes: readonly string[];
}

/** Whoever writes colors by numbers doesn't see that a text is as dark as what it stands on. */
function makeReadable(deck: GenPresentation, before: number): void {
  const model = parsePptx(deck.builder.parts, { mediaBytes: true });
  const changes = readableTexts(model, model.slides.slice(before));
  if (changes.length === 0) return;
  deck.changeRead(changes);
  for (const { slideIndex, shapeId } of changes)
    deck.note(
      deck.slides[slideIndex]!,
      `the text of shape ${shapeId} couldn’t be read on its background and got another color`,
    );
}

/** Pictures of the design that lie somewhere else: other computers miss them, or fetch them from an unknown address. */
function foreignPictures({ parts }: PptxBuilder): readonly string[] {
  const design = [...parts.keys()].filter(part => /\/(?:slideMasters|slideLayouts)\/[^/]+\.xml$/.test(part));
  const targets = design.flatMap(part =>
    linksOf(parts, part).flatMap(({ kind, external, target }) =>
      kind === 'image' && external ? [target] : [],
    ),
  );
  return [...new Set(targets)].map(
    target => `The template shows a picture that isn’t in the file but at ${target}: others may not see it.`,
  );
}

export async function buildDeck(
  file: Uint8Array,
  build: BuildSlides,
  { by, readFile, measure, keepsSlides = false }: BuildOptions,
): Promise<BuiltDeck> {
  let notes: readonly string[] = [];
  const change = async (builder: GenPresentation['builder']) => {
    const lang = deckLanguage(builder);
    if (!keepsSlides) removeSlides(builder, builder.getSlidePartPaths());
    const deck = new GenPresentation(builder, { readFile, lang, measure });
    const before = builder.getSlidePartPaths().length;
    await build(deck);
    if (deck.slides.length === 0)
      throw new Error(
        `Add at least one slide, for example with deck.addLayoutSlide. The layouts are: ${deck.layouts.map(({ name }) => `“${name}”`).join(', ')}.`,
      );
    makeReadable(deck, before);
    cacheDeckSlideNumbers(builder);
    notes = [...deck.notes, ...foreignPictures(builder)];
  };
  const { bytes } = await saveDeck(file, change, { at: new Date(), by });
  return { bytes, notes };
}
