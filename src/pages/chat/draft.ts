// What the person is writing in a chat.

export interface Draft {
  readonly draft: string;
  /** Copies of the files that go along. */
  readonly files: readonly string[];
}

/** Texts one below the other, and all files. */
export const joined = (one: Draft, other: Draft): Draft => ({
  draft: [one.draft, other.draft].filter(Boolean).join('\n'),
  files: [...new Set([...one.files, ...other.files])],
});
