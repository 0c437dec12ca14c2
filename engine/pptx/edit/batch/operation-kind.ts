// What the batch has to know of a kind of operation.
import type { ChecksOf, RecordKind } from '#core/checks/edit-record.ts';
import type { Check } from '#core/checks/value-checks.ts';
import type { EditScope } from './edit-scope.ts';
import type { OperationHead } from './operation.ts';

export type RepeatAim = 'shapes' | 'slides';

export const onShapes = (): RepeatAim => 'shapes';
export const onSlides = (): RepeatAim => 'slides';

/** One kind of operation; `Fields` are those beyond the head. */
export interface OperationKind<Fields = never> extends RecordKind {
  readonly fields: ChecksOf<Fields>;
  /** Checks that need several fields at once. */
  readonly check?: Check;
  /** Checks what names other shapes; `created` are those that earlier operations of the batch bring into being. */
  readonly checkConnections?: (
    errors: string[],
    operation: OperationHead & Fields,
    path: string,
    created: ReadonlySet<string>,
  ) => void;
  /** What the undo button calls it, unless the window has a better name for what was asked. */
  readonly step: (operation: OperationHead & Fields) => string;
  /** It works on the deck of `edit-cases.ts`. */
  readonly example?: Fields;
  /** Changes the package, or fails and then may have changed some of it: the batch goes back. */
  readonly run: (scope: EditScope, operation: OperationHead & Fields) => void;
  /** The ids of shapes that it brings into being, by which later operations may name them. */
  readonly creates?: (operation: OperationHead & Fields) => readonly (string | null | undefined)[];
  /** At what F4 aims it again: at the selected shapes or slides. Nothing for an operation that means one place. */
  readonly repeats?: (operation: OperationHead & Fields) => RepeatAim | undefined;
  /** Its fields hold positions of slides: no slide may be inserted or moved past it. */
  readonly holdsSlideNumbers?: true;
  /** It means no single slide: agents may leave “slideIndex” out. */
  readonly isDeckWide?: true;
  /** It may copy from another presentation that it carries along. */
  readonly takesSourcePackage?: true;
}

/** Gives a kind's record its type. */
export function kind<Fields>(record: OperationKind<Fields>): OperationKind<Fields> {
  return record;
}

/** The fields of an operation of a kind. */
export type FieldsOf<Kind> = Kind extends OperationKind<infer Fields> ? Fields : never;
