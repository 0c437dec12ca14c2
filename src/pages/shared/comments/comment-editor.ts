// What cards, pane and commands of comments ask of an editor. Each kind of document keeps comments in a way of its own.

export interface Remark {
  readonly id: string;
  readonly author: string;
  readonly date?: string;
  readonly text: string;
}

/** A comment with the answers to it, the oldest first; known by the id of its first remark. */
export interface Discussion {
  readonly remarks: readonly [Remark, ...Remark[]];
  readonly done: boolean;
  /** Where it is, such as "Sheet1!B4". */
  readonly place?: string;
  /** What else there is to say, such as who a task was given to. */
  readonly history?: readonly string[];
  /** Why it can only be read. */
  readonly closed?: string;
}

/** Whether the document has what was written; a promise where that takes a while. The editor has told why it hasn't. */
export type Taken = boolean | Promise<boolean>;

/** A comment on what was selected when it was begun; its text is still to be written. */
export interface NewComment<Edit = unknown> {
  post(text: string): Taken;
  /** What `post` does, for a copy of the document; nothing where it can't be done. */
  edit(text: string): Edit | undefined;
}

/** `Edit` is how this kind of document is changed. */
export interface CommentEditor<Edit = unknown> {
  readonly readOnly: boolean;
  /** `false` where the caret stands in something that has no comments. */
  readonly takesNew?: boolean;
  /** Whether comments show beside what they are about, so that they are written there. */
  readonly showsCards: boolean;
  /** In the order of the document, with those that are done. */
  discussions(): readonly Discussion[];
  /** The one at the caret, in the active cell or on the slide. */
  selected(): string | undefined;
  /** The next one behind what is selected, or the one before it, going around at the end. */
  next(by: 1 | -1): string | undefined;
  /** Leads to what it is about. */
  show(id: string): void;
  /** Nothing where no comment can be; the editor has told why. */
  begin(): NewComment<Edit> | undefined;
  answer(id: string, text: string): Taken;
  change(remark: string, text: string): Taken;
  /** What `answer` or `change` does, for a copy of the document. */
  edit(what: 'answer' | 'change', id: string, text: string): Edit | undefined;
  resolve(id: string, done: boolean): void;
  /** Remarks, by their ids; the first of a discussion takes the answers along. */
  remove(remarks: readonly string[]): void;
}

export const idOf = ({ remarks: [first] }: Discussion): string => first.id;

/** The place in a list to which one goes from another, around its ends. */
export const stepAround = (count: number, at: number, by: 1 | -1): number => (at + by + count) % count;
