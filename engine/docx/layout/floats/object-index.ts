// A document's drawings by the places that ask for them.
import type { Stack } from '#docx/layout/stories/story-pieces.ts';
import type { WordMeasurer } from '#docx/layout/text/word-measurer.ts';
import type { WordDocumentModel } from '#docx/model/document.ts';
import type { DrawingImage, DrawingTextBox } from '#docx/model/drawing.ts';
import { type FloatingObject, floatingObjectsOf } from '#docx/model/floating-objects.ts';
import { type SourceRef, sourceKey } from '#docx/model/source-ref.ts';
import type { Primitive } from '#types/scene.ts';
import { graphicPrimitives } from './drawn-graphics.ts';

/** What objects are laid out with. */
export interface ObjectTools {
  readonly objects: ObjectIndex;
  readonly stack: Stack;
}

export class ObjectIndex {
  readonly #anchored = new Map<string, FloatingObject[]>();
  readonly #boxes = new Map<string, DrawingTextBox>();
  readonly #groups = new Map<string, FloatingObject[]>();
  readonly #chains = new Map<string, DrawingTextBox[]>();
  readonly #wrapped = new Set<string>();

  readonly #doc: WordDocumentModel;
  readonly measure: WordMeasurer;
  readonly #locale: string | undefined;

  constructor(doc: WordDocumentModel, measure: WordMeasurer, locale?: string) {
    this.#doc = doc;
    this.#locale = locale;
    this.measure = measure;
    for (const object of floatingObjectsOf(doc)) {
      if ('chain' in object && object.chain) add(this.#chains, object.chain.id, object);
      const group = 'inlineGroup' in object ? object.inlineGroup : undefined;
      if (group !== undefined) add(this.#groups, group, object);
      else if ('inlineId' in object && object.inlineId) this.#boxes.set(object.inlineId, object);
      else {
        add(this.#anchored, sourceKey(object.anchorParagraph), object);
        if (object.wrap && object.wrap !== 'none') this.#wrapped.add(object.anchorParagraph.part);
      }
    }
  }

  /** Whether any paragraph anchors a floating object. */
  get hasAnchored(): boolean {
    return this.#anchored.size > 0;
  }

  /** Whether text keeps clear of any object in a part, such as a header's. */
  hasWrapped(part: string): boolean {
    return this.#wrapped.has(part);
  }

  /** The floating objects that a paragraph anchors, in document order. */
  anchoredIn(paragraph: SourceRef): readonly FloatingObject[] {
    return this.#anchored.get(sourceKey(paragraph)) ?? [];
  }

  /** The boxes that a text flows through, from the one that holds it on; the box alone when it isn't linked. */
  chainOf(box: DrawingTextBox): readonly DrawingTextBox[] {
    const chain = box.chain && this.#chains.get(box.chain.id);
    return chain ? chain.toSorted((one, other) => one.chain!.seq - other.chain!.seq) : [box];
  }

  /** What a chart, diagram or stretched text shows, from its frame's top left corner. */
  graphic(image: DrawingImage): readonly Primitive[] {
    return graphicPrimitives(image, this.#doc, this.measure, this.#locale);
  }

  /** What an object character in a line stands for: a text box, or the members of a group. */
  inLine(id: string): readonly FloatingObject[] {
    const box = this.#boxes.get(id);
    return box ? [box] : (this.#groups.get(id) ?? []);
  }
}

function add<T>(map: Map<string, T[]>, key: string, value: T): void {
  const list = map.get(key);
  if (list) list.push(value);
  else map.set(key, [value]);
}
