// Masters and layouts as if they were slides: the same stage, handles and keys then serve to edit them.
import type { DeckModel } from '#pptx/deck-model/deck.ts';
import type { Slide, SlideLayout, SlideMaster } from '#pptx/deck-model/slide.ts';
import type { OperationTarget } from '#pptx/edit/batch/operation.ts';
import type { DeckOperation } from '#pptx/edit/batch/operation-kinds.ts';

type Layer = SlideMaster | SlideLayout;

const isLayout = (layer: Layer): layer is SlideLayout => 'masterId' in layer;

/** Each master with its layouts behind it. */
function layersOf({ masters, layouts }: DeckModel): readonly Layer[] {
  return masters.flatMap(master => [master, ...layouts.filter(({ masterId }) => masterId === master.id)]);
}

/** What was made of a layer; a layout also shows its master. */
const lastSlides = new WeakMap<Layer, { readonly master: SlideMaster; readonly slide: Slide }>();

function slideOf(layer: Layer, master: SlideMaster, index: number): Slide {
  const before = lastSlides.get(layer);
  if (before?.master === master) {
    if (before.slide.index === index) return before.slide;
    return remember(layer, master, { ...before.slide, index });
  }
  const { colorMap, backgroundFill, backgroundColor, backgroundStyle } = layer;
  return remember(layer, master, {
    index,
    partPath: isLayout(layer) ? layer.partPath : layer.id,
    layoutId: numberOf(layer),
    hidden: false,
    isMaster: true,
    shapes: isLayout(layer) ? layer.ownShapes : layer.shapes,
    ...(colorMap && { colorMap }),
    ...(backgroundFill && { backgroundFill }),
    ...(backgroundColor && { backgroundColor }),
    ...(backgroundStyle && { backgroundStyle }),
    ...(isLayout(layer) && layer.hideBackgroundGraphics && { hideBackgroundGraphics: true }),
  });
}

function remember(layer: Layer, master: SlideMaster, slide: Slide): Slide {
  lastSlides.set(layer, { master, slide });
  return slide;
}

const numberOf = (layer: Layer): number => (isLayout(layer) ? layer.id : (layer.registrationId ?? 0));

/** The deck with its masters and layouts in the place of its slides. */
export function masterDeck(deck: DeckModel): DeckModel {
  const layers = layersOf(deck);
  const masterOf = (layer: Layer) =>
    isLayout(layer) ? deck.masters.find(({ id }) => id === layer.masterId)! : layer;
  const { sections: _, customShows: __, ...rest } = deck;
  return {
    ...rest,
    slides: layers.map((layer, index) => slideOf(layer, masterOf(layer), index)),
    layouts: layers.map(layer => surroundings(layer, masterOf(layer))),
  };
}

/** What a layer lies on: a layout shows its master's shapes, and a master nothing. */
function surroundings(layer: Layer, master: SlideMaster): SlideLayout {
  const below = isLayout(layer) ? layer.shapes.filter(({ sourceLayer }) => sourceLayer === 'master') : [];
  return {
    id: numberOf(layer),
    partPath: isLayout(layer) ? layer.partPath : layer.id,
    masterId: master.id,
    layoutName: isLayout(layer) ? layer.layoutName : layer.name,
    masterName: master.name,
    shapes: below,
    ownShapes: [],
    masterPlaceholderShapes: [],
    ...(master.colorMap && { colorMap: master.colorMap }),
    colorMapInheritedFromMaster: true,
    hideBackgroundGraphics: false,
    backgroundInheritedFromMaster: true,
  };
}

/** The deck after masters and layouts were changed as slides of `shown`. */
export function withMasterEdits(deck: DeckModel, shown: DeckModel): DeckModel {
  const slides = new Map(shown.slides.map(slide => [slide.partPath, slide]));
  const edited = <Edited extends Layer>(layer: Edited, master: SlideMaster): Edited => {
    const slide = slides.get(isLayout(layer) ? layer.partPath : layer.id);
    if (!slide || slide === lastSlides.get(layer)?.slide) return layer;
    const next = { ...layer, [isLayout(layer) ? 'ownShapes' : 'shapes']: slide.shapes };
    remember(next, isLayout(layer) ? master : (next as SlideMaster), slide);
    return next;
  };
  const masters = deck.masters.map(master => edited(master, master));
  const masterAt = new Map(masters.map(master => [master.id, master]));
  return {
    ...deck,
    masters,
    layouts: deck.layouts.map(layout => edited(layout, masterAt.get(layout.masterId)!)),
  };
}

/** What the slide at a place of a master deck stands for. */
export function targetAt(deck: DeckModel, index: number): OperationTarget | undefined {
  const slide = deck.slides[index];
  if (!slide) return undefined;
  const isMaster = deck.masters.some(({ id }) => id === slide.partPath);
  return { kind: isMaster ? 'master' : 'layout', partPath: slide.partPath };
}

/** The operation on the master or layout that stands in the place of its slide. */
export function onMaster(deck: DeckModel, operation: DeckOperation): DeckOperation {
  if (operation.target || /^(?:deck|master|presentation|layout)\./.test(operation.type)) return operation;
  const target = targetAt(deck, operation.slideIndex);
  return target ? { ...operation, slideIndex: 0, target } : operation;
}
