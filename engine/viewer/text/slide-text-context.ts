// What laying out the text of a slide needs to know beside the text.
import type { TextContext } from '#text/text-context.ts';
import type { ShapeBuildContext } from '#viewer/stage/build-context.ts';
import { printedLink } from '#viewer/stage/deck-places.ts';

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
