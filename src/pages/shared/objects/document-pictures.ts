// The pictures of a whole document, for tools that make them anew from their pixels.
import { withoutOrientation } from '#painting/pictures/jpeg-header.ts';
import { turnByFrame } from '#painting/pictures/photo-turn.ts';
import { wholePicture } from '#painting/shapes/picture-fill.ts';
import type { FormatChange } from '#shapes/format/object-format.ts';
import type { DrawnObject, ObjectEditor } from './object-editor.ts';

/** A picture, also one on another slide or page. */
export interface DocumentPicture {
  /** Its own as long as the document is open. */
  readonly place: string;
  /** The same for pictures that show the same file. */
  readonly source: string;
  readonly object: DrawnObject;
  readonly isSelected: boolean;
  read(): Promise<Blob | undefined>;
  /** What it was before its pixels were changed; nothing where they never were. */
  readOriginal?(): Promise<Blob | undefined>;
}

export interface DocumentPictures {
  all(): readonly DocumentPicture[] | Promise<readonly DocumentPicture[]>;
  /** A single step. */
  change(
    name: string,
    changes: readonly (readonly [picture: DocumentPicture, change: FormatChange])[],
  ): void | Promise<void>;
}

/** The picture as its frame shows it: a photo that the frame turns isn't turned by what its camera says. */
export async function readAsShown({ read, object }: DocumentPicture): Promise<Blob | undefined> {
  const picture = await read();
  if (picture?.type !== 'image/jpeg') return picture;
  const bytes = new Uint8Array(await picture.arrayBuffer());
  const whole = wholePicture(object.frame, object.format.imageCrop);
  const turn = whole && turnByFrame({ ...object.frame, ...whole }, () => bytes);
  if (!turn) return picture;
  return new Blob([withoutOrientation(bytes) as Uint8Array<ArrayBuffer>], { type: picture.type });
}

/** What becomes of a place where a picture shows; nothing where it stays. */
export type PictureChange = (picture: DocumentPicture) => FormatChange | undefined;

/** Where an editor knows no others, the pictures in front are all. */
export const picturesOf = (editor: ObjectEditor): DocumentPictures =>
  editor.pictures ?? {
    all() {
      const selected = new Set(editor.selected().map(({ id }) => id));
      return editor
        .objects()
        .filter(({ kind }) => kind === 'picture')
        .map(object => ({
          place: `${object.id} ${object.name}`,
          source: JSON.stringify(object.frame),
          object,
          isSelected: selected.has(object.id),
          read: async () => editor.picture?.(object.id),
        }));
    },
    change(name, changes) {
      for (const [{ object }, change] of changes) editor.format(name, [object.id], change);
    },
  };

/** What is shown by others than these, too: its file stays, whatever becomes of them. */
export const sourcesBeside = (
  chosen: readonly DocumentPicture[],
  all: readonly DocumentPicture[],
): ReadonlySet<string> => new Set(all.filter(each => !chosen.includes(each)).map(({ source }) => source));

/** What a new picture depends on. */
const contentOf = ({ source, object: { frame, format } }: DocumentPicture) =>
  JSON.stringify([source, frame.width, format.imageCrop]);

/**
 * Gives pictures what `rework` makes of them, which is asked once for all places that show the same; answers how many
 * changed. It takes its time, in which the person goes on: a picture that was changed or deleted meanwhile stays as it is,
 * and one that was moved is found again.
 */
export async function reworkPictures(
  pictures: DocumentPictures,
  name: string,
  chosen: readonly DocumentPicture[],
  rework: (same: readonly DocumentPicture[]) => Promise<PictureChange | undefined>,
): Promise<number> {
  const made = new Map<string, PictureChange | undefined>();
  for (const [source, same] of Map.groupBy(chosen, ({ source }) => source))
    made.set(source, await rework(same));
  const contents = new Map(chosen.map(picture => [picture.place, contentOf(picture)]));
  const changes = (await pictures.all()).flatMap(picture => {
    const isSame = contents.get(picture.place) === contentOf(picture);
    const change = isSame ? made.get(picture.source)?.(picture) : undefined;
    return change ? [[picture, change] as const] : [];
  });
  if (changes.length > 0) await pictures.change(name, changes);
  return changes.length;
}
