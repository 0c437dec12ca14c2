// The slides of a presentation; only the one that is looked at is drawn.
import { nodeMeasurer } from '#main/canvas/measurer.ts';
import { parsePptx } from '#pptx/reading/parse-pptx.ts';
import { DeckScenes } from '#render/slides/slide-scenes.ts';
import type { Scene } from '#types/scene.ts';

export async function slideScenes(bytes: Uint8Array, page: number): Promise<readonly Scene[]> {
  const deck = parsePptx(bytes, { mediaBytes: true });
  const scenes = new DeckScenes(deck, nodeMeasurer());
  const empty = { width: 1, height: 1, primitives: [], diagnostics: [] };
  return Promise.all(
    deck.slides.map(slide => (slide.index === page - 1 ? scenes.slide(slide.index) : empty)),
  );
}
