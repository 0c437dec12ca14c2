// Guides of a presentation whose slides come into another one: there they lie on the slides' master.
import { parseXmlText } from '#core/xml/parse.ts';
import type { PptxBuilder } from '#pptx/building/pptx-builder.ts';
import { getSlideSize } from '#pptx/building/slide-size/resize-slides.ts';
import type { DeckGuide } from '#pptx/deck-model/guides.ts';
import type { EditScope } from '#pptx/edit/batch/edit-scope.ts';
import { setGuides } from '#pptx/edit/presentation/guides.ts';
import { readGuides } from '#pptx/reading/slides/guides.ts';

/**
 * Carries guides from one deck over to the masters that a callback adds to another. The masters
 * already in the catalog are noted before the callback runs, so whichever ones are there
 * afterwards and not in that set count as newly brought. Guides of the presentation part and of a
 * master part are read the same way, and absent or empty XML gives an empty list.
 */
const guidesIn = (xml: string | undefined): readonly DeckGuide[] =>
  (xml && readGuides(parseXmlText(xml))) || [];

/** Does what brings masters of `source` along, and gives these the guides that all its slides had. */
export function bringWithGuides(scope: EditScope, source: PptxBuilder, bring: () => void): void {
  const { builder } = scope;
  const known = new Set(builder.getSlideMasterCatalog().map(({ partPath }) => partPath));
  const [size, before] = [getSlideSize(builder), getSlideSize(source)];
  const guides = guidesIn(source.getPresentationXml()).map(({ orientation, position, color }): DeckGuide => {
    const side = orientation === 'vertical' ? 'widthEmu' : 'heightEmu';
    // Positions keep their share of the slide: a vertical guide at 300 on a source 9,144,000 wide
    // lands at 400 on a deck 12,192,000 wide. Without both sizes it stays at 300.
    const scale = size && before ? size[side] / before[side] : 1;
    return { orientation, position: position * scale, ...(color && { color }) };
  });
  bring();
  if (guides.length === 0) return;
  for (const { partPath } of builder.getSlideMasterCatalog().filter(master => !known.has(master.partPath))) {
    const own = guidesIn(builder.getPartXml(partPath));
    // Scaling leaves fractions, so a guide of the same orientation less than 0.1 away counts as
    // already there.
    const isNew = ({ orientation, position }: DeckGuide) =>
      !own.some(each => each.orientation === orientation && Math.abs(each.position - position) < 0.1);
    const added = guides.filter(isNew);
    if (added.length > 0) setGuides(scope, [...own, ...added], { kind: 'master', partPath });
  }
}
