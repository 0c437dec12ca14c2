// The field of a dialog that takes what is pointed at in the document behind it, such as cells of a sheet.
import { Store } from '#pages/shared/store.ts';

export interface PointedField {
  take(reference: string): void;
}

/** An editor whose element is marked with `data-takes-pointing` stays within reach while there is one. */
export const pointedField = new Store<PointedField | undefined>(undefined);
