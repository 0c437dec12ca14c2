// The pictures on all pages, for tools that make them anew.
import { storiesOf } from '#docx/edit/document/all-stories.ts';
import { sameStory } from '#docx/edit/document/story-name.ts';
import { formatObjects } from '#docx/edit/objects/format/format-objects.ts';
import { together } from '#docx/edit/session/together.ts';
import type { DrawingImage } from '#docx/model/drawing.ts';
import type { DocumentPicture, DocumentPictures } from '#pages/shared/objects/document-pictures.ts';
import type { DrawnObject } from '#pages/shared/objects/object-editor.ts';
import { dataBlob } from '#pages/shared/pictures/data-blob.ts';
import type { WordEditor } from '#pages/word/word-editor.ts';
import { pictureUri } from '#painting/pictures/named-pictures.ts';
import { idOf, type ShownObject } from './object-places.ts';
import type { ObjectSelection } from './object-selection.ts';

/** What a picture shows, as the document stores it. */
export function storedPicture({ model }: ShownObject): Blob | undefined {
  // A picture without a source gives undefined here, so `dataBlob` is only called when there is
  // something to read.
  const source = sourceOf(model);
  return source === undefined ? undefined : dataBlob(pictureUri(source));
}

/**
 * The `||` makes an empty `dataUri` count as none, so callers need to test for undefined only.
 */
const sourceOf = (model: ShownObject['model']) => ('dataUri' in model && model.dataUri) || undefined;

/**
 * `all` hands out each picture's id as its `place`, and `change` takes the same ids back. Both
 * start from `#shown`, so they agree on which pictures exist as long as the document does not
 * change in between.
 */
export class WordPictures implements DocumentPictures {
  readonly #view: WordEditor;
  readonly #selection: ObjectSelection;
  readonly #told: (object: ShownObject) => DrawnObject;

  constructor(view: WordEditor, selection: ObjectSelection, told: (object: ShownObject) => DrawnObject) {
    this.#view = view;
    this.#selection = selection;
    this.#told = told;
  }

  /**
   * The ids of the selection are gathered in a set first, so each picture is matched by id and not
   * by object identity. The `!` on the source holds because `#shown` leaves out pictures that have
   * none.
   */
  all(): readonly DocumentPicture[] {
    const selected = new Set(this.#selection.all.map(idOf));
    return this.#shown().map(shown => ({
      place: idOf(shown),
      source: sourceOf(shown.model)!,
      object: this.#told(shown),
      isSelected: selected.has(idOf(shown)),
      // The blob is made when a tool asks for it, from the object captured when the list was made.
      read: async () => storedPicture(shown),
      // Gives undefined for a picture that keeps no `originalUri`; it does not fall back to the
      // present source.
      readOriginal: async () => {
        const { originalUri } = shown.model as DrawingImage;
        return originalUri === undefined ? undefined : dataBlob(pictureUri(originalUri));
      },
    }));
  }

  /**
   * Each id in `changes` must belong to a picture that `#shown` still yields, since an unknown one
   * makes the destructuring below throw.
   */
  change(name: string, changes: Parameters<DocumentPictures['change']>[1]): void {
    const standing = new Map(
      this.#shown().map(shown => [idOf(shown), this.#selection.standing(shown)] as const),
    );
    // The changes are sorted by story, because an edit carries one story and one command. Three
    // pictures, two in one story and one in another, give two edits that go to `editStories` in
    // one call under one name. A picture without a `place` is passed over, and a story without
    // commands gets no edit.
    const stories = storiesOf(this.#view.session.document.model);
    const edits = stories.flatMap(story => {
      const commands = changes.flatMap(([{ place: id }, change]) => {
        const { text, place } = standing.get(id)!;
        return place && sameStory(text.story, story) ? [formatObjects([place], change)] : [];
      });
      return commands.length > 0 ? [{ story, command: together(...commands) }] : [];
    });
    this.#view.editStories(name, edits);
  }

  #shown(): readonly ShownObject[] {
    return this.#selection.everywhere.filter(
      ({ kind, model }) => kind === 'picture' && sourceOf(model) !== undefined,
    );
  }
}
