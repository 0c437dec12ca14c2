// The pictures on all slides, masters and layouts, for tools that make them anew: those that stand by themselves, those that
// fill shapes, and those behind slides.
import type { Fill } from '#drawing/model/paint.ts';
import type { DocumentPicture, DocumentPictures } from '#pages/shared/objects/document-pictures.ts';
import type { DrawnObject } from '#pages/shared/objects/object-editor.ts';
import { masterDeck } from '#pages/slides/masters/master-deck.ts';
import type { SlideEditor } from '#pages/slides/slide-editor.ts';
import type { SlideShape } from '#pptx/deck-model/shape.ts';
import type { Slide } from '#pptx/deck-model/slide.ts';
import type { DeckOperation } from '#pptx/edit/batch/operation-kinds.ts';
import type { FormatChange } from '#shapes/format/object-format.ts';

/**
 * Each picture carries the way to build its own operation, so `change` need not know whether it
 * stands alone, fills a shape or lies behind a slide.
 */
interface SlidePicture extends DocumentPicture {
  readonly operation: (change: FormatChange) => DeckOperation;
}

/** A drawing stays one, and tiles count on their size. */
const isPhoto = (fill: Fill | undefined): fill is Fill & { readonly imageData: string } =>
  fill?.type === 'picture' &&
  fill.imageData !== undefined &&
  fill.svgImageData === undefined &&
  fill.imageTileMode !== 'tile';

/**
 * The new image's settings override the old fill's, and the rest of the fill stays. An undefined
 * crop keeps the one already there, while null removes it, so that the result has no `imageCrop`
 * key at all.
 */
const withImage = (fill: Fill, { image, imageCrop }: FormatChange): Fill => {
  const { imageCrop: before, ...rest } = { ...fill, ...image };
  const crop = imageCrop === undefined ? before : imageCrop;
  return crop ? { ...rest, imageCrop: crop } : rest;
};

/**
 * Builds its list from the deck at each call and keeps none of it. The tools refer to a picture by
 * its `place`, a part path with a shape id or the word `background`, and `change` finds it again
 * by that in a fresh list.
 */
export class SlidePictures implements DocumentPictures {
  readonly #view: SlideEditor;
  readonly #told: (shape: SlideShape) => DrawnObject;

  constructor(view: SlideEditor, told: (shape: SlideShape) => DrawnObject) {
    this.#view = view;
    this.#told = told;
  }

  all(): readonly SlidePicture[] {
    const { deck, showsMasters } = this.#view;
    // Masters and layouts are added only while slides are shown.
    return [...deck.slides, ...(showsMasters ? [] : masterDeck(deck).slides)].flatMap(slide => [
      ...slide.shapes.flatMap(shape => this.#pictureOf(slide, shape) ?? []),
      ...this.#behind(slide),
    ]);
  }

  /** Where operations find a slide, also a master or layout while slides are shown. */
  #at({ index, isMaster, partPath }: Slide): Pick<DeckOperation, 'slideIndex' | 'target'> {
    const { deck, showsMasters } = this.#view;
    // The index alone suffices for ordinary slides, and for masters while they are the ones shown.
    // Otherwise the part path in `target` says which part is meant, and the slide index is merely
    // 0.
    if (!isMaster || showsMasters) return { slideIndex: index };
    const kind = deck.masters.some(({ id }) => id === partPath) ? 'master' : 'layout';
    return { slideIndex: 0, target: { kind, partPath } };
  }

  change(name: string, changes: Parameters<DocumentPictures['change']>[1]): void {
    // Listed anew so that each operation starts from the present fill. Every place given must
    // still exist, since the lookup below is asserted.
    const pictures = new Map(this.all().map(picture => [picture.place, picture]));
    const operations = changes.map(([{ place }, change]) => pictures.get(place)!.operation(change));
    void this.#view.edit(operations, { name });
  }

  #pictureOf(on: Slide, shape: SlideShape): SlidePicture | undefined {
    const object = this.#told(shape);
    const of = { type: 'shape.update', ...this.#at(on), shapeId: object.id } as const;
    const place = `${on.partPath} ${object.id}`;
    // A picture with only a vector image uses that in place of the missing one. Where both exist,
    // the vector image is the one read.
    const { svgImageData, imageData = svgImageData, fill } = shape;
    if (imageData !== undefined && object.kind === 'picture') {
      const { slide, selected } = this.#view;
      return {
        ...this.#read(svgImageData ?? imageData),
        // Yields undefined when no original is stored apart from the picture.
        readOriginal: async () =>
          shape.originalImageData === undefined
            ? undefined
            : this.#view.session.storedPicture(shape.originalImageData),
        place,
        object,
        isSelected: on.partPath === slide?.partPath && selected.some(({ id }) => id === shape.id),
        operation: updates => ({ ...of, updates }),
      };
    }
    // A shape that is no picture itself can still be listed for its fill, under the same kind of
    // place. A shape yields one entry at most.
    if (!isPhoto(fill)) return undefined;
    return {
      ...this.#read(fill.imageData),
      place,
      object: { ...object, format: cropOf(fill) },
      isSelected: false,
      // Sends the whole fill with the new image merged in, not just what changed, so that its
      // other settings are carried along.
      operation: change => ({ ...of, updates: { fill: withImage(fill, change) } }),
    };
  }

  #behind(slide: Slide): readonly SlidePicture[] {
    const { partPath, backgroundFill: fill, backgroundFillInheritedFromLayout: isInherited } = slide;
    // An inherited background is left to the layout it comes from; otherwise the same picture
    // would be listed again for each slide that shows it.
    if (isInherited || slide.backgroundStyle || !isPhoto(fill)) return [];
    const { width, height } = this.#view.deck.dimensions;
    // The place ends in a word where those of shapes end in an id, so the two can't collide within
    // one part.
    return [
      {
        ...this.#read(fill.imageData),
        place: `${partPath} background`,
        object: {
          id: 'background',
          name: '',
          kind: 'shape',
          frame: { x: 0, y: 0, width, height, rotation: 0 },
          format: cropOf(fill),
        },
        isSelected: false,
        operation: change => ({
          type: 'slide.background',
          ...this.#at(slide),
          fill: withImage(fill, change),
        }),
      },
    ];
  }

  /**
   * Only names the source at first; the stored picture is fetched when `read` is called, so
   * listing all pictures loads none of them.
   */
  #read(source: string): Pick<DocumentPicture, 'source' | 'read'> {
    return { source, read: () => this.#view.session.storedPicture(source) };
  }
}

const cropOf = ({ imageCrop }: Fill) => (imageCrop ? { imageCrop } : {});
