// The road of presentations: read, shown, saved, edited and read again.
import { addSlideFromLayoutPath } from '#pptx/building/add-slide.ts';
import type { PptxBuilder } from '#pptx/building/pptx-builder.ts';
import { parsePptx } from '#pptx/reading/parse-pptx.ts';
import { saveDeck } from '#pptx/saving/save-deck.ts';
import type { Road } from './road.ts';

export const road: Road = async bytes => {
  const deck = parsePptx(bytes, { mediaBytes: true });
  return {
    show: async () => deck.slides.length,
    save: async () => bytes,
    async edit(word) {
      const titles = ['TITLE', 'CENTER_TITLE'];
      const layout = deck.layouts.find(each =>
        each.ownShapes.some(shape => titles.includes(shape.placeholderType ?? '')),
      );
      if (layout === undefined) return undefined;
      const texts = { title: word, ctrTitle: word };
      const edit = (builder: PptxBuilder) => void addSlideFromLayoutPath(builder, layout.partPath, { texts });
      return (await saveDeck(bytes, edit, { at: new Date(), by: 'Survey' })).bytes;
    },
    holds: async word =>
      deck.slides.some(slide => slide.shapes.some(shape => shape.textContent.includes(word))),
  };
};
