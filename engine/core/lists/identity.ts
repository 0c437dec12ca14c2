// Numbers that tell records apart without holding them: for texts and tables that outlive what they are about.
import { remembered } from './remembered.ts';

let next = 1;
const numberOf = remembered((_: object) => next++);

/** The same number for the same record, never that of another one; 0 for nothing. */
export const identityOf = (record: object | undefined): number =>
  record === undefined ? 0 : numberOf(record);
