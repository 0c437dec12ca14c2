// What laying out the text of a slide needs to know beside the text.
import type { ScriptFaces } from '#drawing/theme/script-faces.ts';
import { dateFieldText, isDateField } from '#formats/dates/date-field-text.ts';
import type { ThemeFont } from '#pptx/deck-model/theme.ts';
import type { TextContext } from '#text/model/text-context.ts';
import type { ShapeBuildContext } from '#viewer/context/build-context.ts';
import { printedLink } from '#viewer/context/deck-places.ts';

/**
 * Names just the fields read here, so a caller needs no complete build context.
 */
type SlideContext = Pick<
  ShapeBuildContext,
  'measure' | 'theme' | 'colors' | 'pictureUri' | 'slideIndex' | 'firstSlideNum' | 'masterPlaceholder' | 'now'
>;

export function slideTextContext(context: SlideContext): TextContext {
  const { measure, theme, colors, pictureUri, masterPlaceholder, now } = context;
  // The index is added to the number of the first slide: index 2 in a deck that starts at 5 shows
  // "7".
  const number = String(context.slideIndex + context.firstSlideNum);
  return {
    measure,
    colors,
    family: theme.fonts.body.name,
    faces: { major: facesOf(theme.fonts.heading), minor: facesOf(theme.fonts.body) },
    color: colors.dk1 ?? '#000000',
    pictureUri,
    linkOf: link => printedLink(link, context.slideIndex),
    // Types are compared in lower case. Undefined leaves the field's stored text standing, as for
    // a slide number in a master's placeholder.
    fieldText({ fieldType = '', lang }) {
      const type = fieldType.toLowerCase();
      // `now` comes from the context, so date fields laid out with the same one agree on the
      // moment.
      if (isDateField(type)) return dateFieldText(type, lang, now);
      return type === 'slidenum' && !masterPlaceholder ? number : undefined;
    },
  };
}

/**
 * Scripts without a face get no key at all, rather than one that holds undefined.
 */
const facesOf = ({
  name,
  eastAsian,
  complexScript,
  scripts,
}: ThemeFont): ScriptFaces & { latin: string } => ({
  latin: name,
  ...(eastAsian && { ea: eastAsian }),
  ...(complexScript && { cs: complexScript }),
  ...(scripts && { scripts }),
});
