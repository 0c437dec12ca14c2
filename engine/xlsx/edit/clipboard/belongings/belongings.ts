// What lies on copied cells beside their content, as plain data that can be sent from one worker to another.
import type { LosslessNode } from '#core/lossless/node.ts';
import type { Box } from '#types/scene.ts';
import type { Range } from '#xlsx/model/address.ts';
import type { Table } from '#xlsx/model/sheet.ts';

/** Rules that share their cells. */
export interface CarriedRules {
  /** Without the prefixes of its part, unless only newer programs know it. */
  readonly block: LosslessNode;
  readonly isExtension: boolean;
  /** That of each rule. */
  readonly formats: readonly (LosslessNode | undefined)[];
  /** What completes each rule for newer programs. */
  readonly twins: readonly (LosslessNode | undefined)[];
}

/** All in terms of the sheet that it comes from. */
export interface CarriedBelongings {
  readonly rules: readonly CarriedRules[];
  /** Checks of what may be entered. */
  readonly checks: readonly LosslessNode[];
  /** The same rules and checks, with values in place of what only their own workbook has. */
  readonly withValues: Readonly<Pick<CarriedBelongings, 'rules' | 'checks'>>;
  /** Groups of them. Those that show cells of their own sheet don't name it. */
  readonly sparklines: readonly LosslessNode[];
  readonly links: readonly CopiedLink[];
  readonly notes: readonly CopiedNote[];
  /** Tables whose cells have all come along. */
  readonly tables: readonly CarriedTable[];
  readonly reports: readonly CarriedReport[];
}

export interface CarriedTable {
  readonly table: Table;
  readonly root: LosslessNode;
}

/** A PivotTable with its data. */
export interface CarriedReport {
  /** With its report filters. */
  readonly area: Range;
  readonly definition: LosslessNode;
  readonly cache: LosslessNode;
  readonly records: Uint8Array;
  /** Number formats by the numbers that stand for them. */
  readonly codes: Readonly<Record<string, string>>;
  /** The look that each entry of its formats names. */
  readonly looks: readonly (LosslessNode | undefined)[];
  /** The address of the workbook that has the cells behind the data. */
  readonly elsewhere?: string;
}

/** A link without anything that only its sheet knows. */
export interface CopiedLink {
  /** By their names without prefixes. */
  readonly attributes: Readonly<Record<string, string>>;
  readonly range: Range;
  /** Where it leads outside of the workbook. */
  readonly address?: string;
}

/** An entry of a comment that can be answered, with the person who wrote it. */
export interface CopiedEntry {
  readonly entry: LosslessNode;
  readonly person?: LosslessNode;
}

export interface CopiedNote {
  /** Its cell on the sheet that it comes from. */
  readonly row: number;
  readonly column: number;
  readonly author: string;
  /** With its runs, without prefixes. */
  readonly text: LosslessNode;
  /** Its place in pixels, from the top right corner of its cell. */
  readonly box: Box;
  /** Nothing for one that came without a box. */
  readonly shape?: LosslessNode;
  /** The comment in whose stead the note stands for older programs; its answers follow it. */
  readonly thread?: readonly CopiedEntry[];
}
