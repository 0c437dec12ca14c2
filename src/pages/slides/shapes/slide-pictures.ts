// The pictures on all slides, for tools that make them anew.
import type { DocumentPicture, DocumentPictures } from '#pages/shared/objects/document-pictures.ts';
import type { DrawnObject } from '#pages/shared/objects/object-editor.ts';
import { dataBlob } from '#pages/shared/pictures/data-blob.ts';
import type { SlidesView } from '#pages/slides/slides-view.ts';
import type { SlideShape } from '#pptx/deck-model/shape.ts';

interface SlidePicture extends DocumentPicture {
  readonly slideIndex: number;
}

export class SlidePictures implements DocumentPictures {
  readonly #view: SlidesView;
  readonly #told: (shape: SlideShape) => DrawnObject;

  constructor(view: SlidesView, told: (shape: SlideShape) => DrawnObject) {
    this.#view = view;
    this.#told = told;
  }

  all(): readonly SlidePicture[] {
    const { deck, slide: front, selected, session } = this.#view;
    const chosen = new Set(selected.map(({ id }) => id));
    return deck.slides.flatMap(({ index, partPath, shapes }) =>
      shapes.flatMap(shape => {
        const source = shape.imageData;
        const object = this.#told(shape);
        if (source === undefined || object.kind !== 'picture') return [];
        const read = async () => {
          const uri = await session.pictureData(source);
          return uri ? dataBlob(uri) : undefined;
        };
        const isSelected = index === front?.index && chosen.has(shape.id);
        return [{ place: `${partPath} ${shape.id}`, source, object, isSelected, slideIndex: index, read }];
      }),
    );
  }

  change(name: string, changes: Parameters<DocumentPictures['change']>[1]): void {
    const places = new Map(this.all().map(({ place, slideIndex }) => [place, slideIndex]));
    void this.#view.edit(
      name,
      changes.map(([{ place, object }, updates]) => ({
        type: 'shape.update',
        slideIndex: places.get(place)!,
        shapeId: object.id,
        updates,
      })),
    );
  }
}
