// What laying out text needs to know beside the text. Slides make it from their build context; drawings of other
// documents, which have no fields, give it themselves.
import type { SlideLink } from '#pptx/deck-model/links.ts';
import type { SlideTextRun } from '#pptx/deck-model/text.ts';
import type { PrintedLink } from '#types/scene.ts';
import type { TextMeasurer } from '#types/text-measurer.ts';
import type { ShapeBuildContext } from '#viewer/stage/build-context.ts';
import { printedLink } from '#viewer/stage/deck-places.ts';
import type { FontContext } from './paint/run-font.ts';

export interface TextContext extends FontContext {
  readonly measure: TextMeasurer;
  readonly pictureUri?: (imageData: string, contentType: string | undefined) => string | undefined;
  /** What a field shows now; nothing where its stored text stands. */
  readonly fieldText?: (run: SlideTextRun) => string | undefined;
  /** Where a link leads on paper; without it, only web addresses lead anywhere. */
  readonly linkOf?: (link: SlideLink) => PrintedLink | undefined;
}

type SlideContext = Pick<
  ShapeBuildContext,
  'measure' | 'theme' | 'colors' | 'pictureUri' | 'slideIndex' | 'firstSlideNum' | 'masterPlaceholder'
>;

export function slideTextContext(context: SlideContext): TextContext {
  const { measure, theme, colors, pictureUri, masterPlaceholder } = context;
  const number = String(context.slideIndex + context.firstSlideNum);
  return {
    measure,
    colors,
    family: theme.fonts.body.name,
    color: colors.dk1 ?? '#000000',
    pictureUri,
    linkOf: link => printedLink(link, context.slideIndex),
    fieldText: run =>
      run.fieldType?.toLowerCase() === 'slidenum' && !masterPlaceholder ? number : undefined,
  };
}
