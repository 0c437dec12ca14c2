// Paints a slide's background.
import { create } from '#core/lossless/edit.ts';
import { serialize } from '#core/lossless/node.ts';
import { withColorNames } from '#drawing/colors/color-names.ts';
import { fillElement } from '#drawing/write/fill.ts';
import type { EditScope } from '#pptx/edit/batch/edit-scope.ts';
import { textPartOf } from '#pptx/edit/text/text-part.ts';
import { childIn } from '#pptx/stored/markup/vocabularies.ts';
import { scopeNativeFragment } from '#pptx/stored/shape-index/rescope.ts';
import { nativePresentationRoot } from '#pptx/stored/shape-index/slide-root.ts';
import { releaseDeletedShapeRelationships } from '#pptx/stored/unused-parts/release.ts';
import type { FillWithPicture } from '#shapes/format/object-format.ts';

/** Gives a slide, layout or master a background of its own; null has it show what lies below it. */
export function setBackground(scope: EditScope, part: string, fill: FillWithPicture | null): void {
  const text = scope.text(part);
  const slide = childIn(nativePresentationRoot(text), 'p', 'cSld');
  if (slide === undefined) throw new Error(`${part} has no background`);
  const old = childIn(slide, 'p', 'bg');
  const surroundings = textPartOf(scope, part);
  const written =
    fill === null
      ? ''
      : serialize(
          create('p:bg', {}, [
            create('p:bgPr', {}, [
              fillElement(withColorNames(fill, surroundings.color), surroundings.picture),
              create('a:effectLst'),
            ]),
          ]),
        );
  const background = written && scopeNativeFragment(written, slide.namespaces);
  const next =
    text.slice(0, old?.start ?? slide.openingEnd) + background + text.slice(old?.end ?? slide.openingEnd);
  scope.write(part, text, next);
  if (old !== undefined) releaseDeletedShapeRelationships(scope.parts, part, old.xml, next);
}
