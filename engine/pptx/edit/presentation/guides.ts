// Writes the lines to which shapes are aligned: with the presentation, and once more with its view for older programs.
import { attribute } from '#core/lossless/attributes.ts';
import { setChild } from '#core/lossless/child-order.ts';
import { create, opened } from '#core/lossless/edit.ts';
import { first } from '#core/lossless/find.ts';
import { makeColorElement } from '#drawing/write/color.ts';
import { linkedPart } from '#pptx/building/package-links.ts';
import type { DeckGuide } from '#pptx/deck-model/deck.ts';
import type { EditScope } from '#pptx/edit/batch/edit-scope.ts';
import { editPart } from '#pptx/edit/shapes/edit-shape.ts';

export type GuideEdit = Pick<DeckGuide, 'orientation' | 'position' | 'color'>;

const extension = '{EFAFB233-063F-42B5-8137-9DF3F51BA10A}';
const namespace = 'http://schemas.microsoft.com/office/powerpoint/2012/main';
const usualColor = '#A4A3A4';

const placeOf = ({ orientation, position }: GuideEdit) => ({
  ...(orientation === 'horizontal' && { orient: 'horz' }),
  // Eighths of a point.
  pos: Math.round(position * 8),
});

export function setGuides(scope: EditScope, guides: readonly GuideEdit[]): void {
  const { builder, parts } = scope;
  const list = create(
    'p15:sldGuideLst',
    { 'xmlns:p15': namespace },
    guides.map((guide, at) =>
      create('p15:guide', { id: at + 1, ...placeOf(guide), userDrawn: 1 }, [
        create('p15:clr', {}, [makeColorElement(guide.color ?? usualColor)]),
      ]),
    ),
  );
  editPart(scope, builder.presentationPartPath, root => {
    if (!first(root, 'extLst')) setChild(root, create('p:extLst'));
    const extensions = opened(first(root, 'extLst')!);
    const others = extensions.children.filter(
      each => typeof each === 'string' || attribute(each, 'uri') !== extension,
    );
    extensions.children = [...others, create('p:ext', { uri: extension }, [list])];
  });
  const view = linkedPart(parts, builder.presentationPartPath, 'viewProps');
  if (!view) return;
  editPart(scope, view, root => {
    const slides = first(first(root, 'slideViewPr'), 'cSldViewPr');
    const stored = guides.map(guide => create('p:guide', placeOf(guide)));
    if (slides) setChild(slides, create('p:guideLst', {}, stored));
  });
}
