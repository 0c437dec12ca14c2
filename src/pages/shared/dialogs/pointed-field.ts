// The field of a dialog that takes what is pointed at in the document behind it, such as cells of a sheet.
import { Store } from '#pages/shared/store.ts';

export type PointedField = PointedInput | { readonly typing: PointedTyping };

interface PointedInput {
  /** With Ctrl held, what is pointed at comes on top of what was there. */
  take(reference: string, adds?: boolean): void;
  readonly typing?: undefined;
}

/** A text that somebody goes on typing in the document where they point. */
interface PointedTyping {
  /** What stands in the field now. */
  readonly text: string;
  /** Puts in what is pointed at, as soon as it is told. What is typed meanwhile comes behind it. */
  pick(reference: Promise<string | undefined>, from: PointedDocument): void;
  /** `false` for a key that is for the other document. */
  key(event: KeyboardEvent): boolean;
  /** Letters that come without a key. */
  insert(text: string): void;
}

/** Where somebody points. */
export interface PointedDocument {
  readonly name: string;
  readonly filePath?: string | null;
}

/** An editor whose element is marked with `data-takes-pointing` stays within reach while there is one. */
export const pointedField = new Store<PointedField | undefined>(undefined);
