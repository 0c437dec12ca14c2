// What the survey tells of one document; the JSON file holds a list of these.

export interface SurveyRow {
  readonly file: string;
  /** The file's extension: "docx", "xls" … */
  readonly kind: string;
  open: 'opened' | 'refused' | 'failed' | 'timeout';
  message?: string;
  show?: 'shown' | 'failed' | 'timeout';
  /** Slides, pages or sheets. */
  pieces?: number;
  /** Saved without an edit: whether every entry stayed the same byte for byte. */
  saved?: 'same' | 'changed' | 'failed';
  /** Saved after one small edit and opened again. */
  edited?: 'kept' | 'lost' | 'failed';
  /** Edited by the agent's tool, opened again, and taken back by Undo of the turn. */
  agent?: 'kept' | 'lost' | 'failed';
  readonly ms: { open?: number; show?: number; save?: number };
  peakMb?: number;
  /** Of all cores together: a busy machine doesn't count. */
  cpuSeconds?: number;
  readonly measures: Record<string, number | readonly [equal: number, compared: number]>;
}

/** The steps of the road, in their order; a step that ends the process leaves its name behind. */
export type Step = 'open' | 'show' | 'save' | 'edit' | 'agent' | 'measure';
