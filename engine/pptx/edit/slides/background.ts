// Paints a slide's background.
import { create } from '#core/lossless/edit.ts';
import { serialize } from '#core/lossless/node.ts';
import { withColorNames } from '#drawing/colors/color-names.ts';
import { fillElement } from '#drawing/write/fill.ts';
import { getSlideSize } from '#pptx/building/slide-size/resize-slides.ts';
import type { EditScope } from '#pptx/edit/batch/edit-scope.ts';
import { textPartOf } from '#pptx/edit/text/text-part.ts';
import { childIn } from '#pptx/stored/markup/vocabularies.ts';
import { scopeNativeFragment } from '#pptx/stored/shape-index/rescope.ts';
import { nativePresentationRoot } from '#pptx/stored/shape-index/slide-root.ts';
import { releaseDeletedShapeRelationships } from '#pptx/stored/unused-parts/release.ts';
import { coverBox } from '#shapes/format/cover-box.ts';
import type { FillWithPicture } from '#shapes/format/object-format.ts';

/** Gives a slide, layout or master a background of its own; null has it show what lies below it. */
export function setBackground(scope: EditScope, part: string, fill: FillWithPicture | null): void {
  const text = scope.text(part);
  const surroundings = textPartOf(scope, part);
  // Null gives an empty text, with which `withBackground` cuts the old element out and puts
  // nothing in its place. In `p:bgPr` the fill has to stand before the effects.
  const written =
    fill === null
      ? ''
      : serialize(
          create('p:bg', {}, [
            create('p:bgPr', {}, [
              fillElement(withColorNames(onSlide(scope, fill), surroundings.color), surroundings.picture),
              create('a:effectLst'),
            ]),
          ]),
        );
  const { next, old } = withBackground(text, written);
  scope.write(part, text, next);
  // Comes after the write and gets both the old element and the new text, so that what the two
  // still share can be told from what went with the old one.
  if (old !== undefined) releaseDeletedShapeRelationships(scope.parts, part, old, next);
}

function onSlide({ builder }: EditScope, fill: FillWithPicture): FillWithPicture {
  // Without a known slide size the box is 0 by 0.
  const { widthEmu, heightEmu } = getSlideSize(builder) ?? { widthEmu: 0, heightEmu: 0 };
  return coverBox(fill, widthEmu, heightEmu);
}

/** A slide's text with another background element, or with none, and the element that stood there. */
export function withBackground(
  text: string,
  background: string,
): { readonly next: string; readonly old: string | undefined } {
  const slide = childIn(nativePresentationRoot(text), 'p', 'cSld');
  if (slide === undefined) throw new Error('The text holds no slide that could have a background');
  const old = childIn(slide, 'p', 'bg');
  // An empty background stays empty and skips the scoping; other markup is fitted to the
  // namespaces in force at `p:cSld`.
  const written = background && scopeNativeFragment(background, slide.namespaces);
  // An old element gives its own span, so it is replaced. Without one, both ends fall right behind
  // the opening tag: nothing is cut, and the background becomes the first child, ahead of the
  // shape tree, as the schema wants it.
  const [start, end] = [old?.start ?? slide.openingEnd, old?.end ?? slide.openingEnd];
  return { next: text.slice(0, start) + written + text.slice(end), old: old?.xml };
}
