// The pictures of all sheets, for tools that make them anew.
import type { DocumentPicture, DocumentPictures } from '#pages/shared/objects/document-pictures.ts';
import type { SessionClient } from '#pages/sheet/link/session-client.ts';

interface SheetPicture extends DocumentPicture {
  /**
   * The number goes with the picture because `change` has to tell the worker both sheet and id;
   * `place` joins the two for the same reason, as "2 5" for id 5 on sheet 2.
   */
  readonly sheet: number;
}

/**
 * No picture stays undefined instead of becoming an empty blob. The cast is for the type checker
 * and copies nothing.
 */
const blobOf = (picture: { readonly bytes: Uint8Array; readonly type: string } | undefined) =>
  picture && new Blob([picture.bytes as Uint8Array<ArrayBuffer>], { type: picture.type });

export class SheetPictures implements DocumentPictures {
  readonly #client: SessionClient;

  constructor(client: SessionClient) {
    this.#client = client;
  }

  async all(): Promise<readonly SheetPicture[]> {
    const pictures = await this.#client.run('allPictures');
    // Position, height and rotation are filled in as zeros; of the frame, just the width is real.
    // No bytes come along here.
    return pictures.map(({ sheet, id, media, width, crop, isSelected }) => ({
      place: `${sheet} ${id}`,
      source: media,
      sheet,
      object: {
        id,
        name: '',
        kind: 'picture',
        frame: { x: 0, y: 0, width, height: 0, rotation: 0 },
        format: crop ? { imageCrop: crop } : {},
      },
      isSelected,
      // The bytes are asked for anew at each call, not while listing.
      read: async () => blobOf(await this.#client.run('pictureOn', sheet, id)),
      readOriginal: async () => blobOf(await this.#client.run('originalOn', sheet, id)),
    }));
  }

  async change(name: string, changes: Parameters<DocumentPictures['change']>[1]): Promise<void> {
    // The cast holds for pictures that came from `all`, which gave them their sheet.
    const told = changes.map(
      ([picture, change]) => [(picture as SheetPicture).sheet, picture.object.id, change] as const,
    );
    await this.#client.run('changePictures', name, told);
  }
}
