// What writers of text need to know of the part that holds the text.
import type { EditScope } from '#pptx/edit/batch/edit-scope.ts';
import { linkElement } from '#pptx/edit/links/write-link.ts';
import { pictureRegister } from '#pptx/edit/pictures/register-picture.ts';
import { colorNames } from '#pptx/edit/shapes/color-names.ts';
import type { TextPart } from './runs/run-values.ts';

/** The surroundings of text on a slide, layout or master. */
export function textPartOf(scope: EditScope, part: string): TextPart {
  return {
    color: colorNames(scope.parts, part),
    picture: pictureRegister(scope.parts, part),
    link: (name, link) => linkElement(scope.parts, part, () => scope.builder.getSlidePartPaths(), name, link),
  };
}
