// The field of a dialog that takes what is pointed at in the document behind it, such as cells of a sheet.
import { Store } from '#pages/shared/store.ts';

export interface PointedField {
  /** With Ctrl held, what is pointed at comes on top of what was there. */
  take(reference: string, adds?: boolean): void;
}

/** An editor whose element is marked with `data-takes-pointing` stays within reach while there is one. */
export const pointedField = new Store<PointedField | undefined>(undefined);
