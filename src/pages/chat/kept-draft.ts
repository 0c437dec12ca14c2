// What the person is writing in each chat: it is there again after another chat, a closed window or a crash.

export interface Draft {
  readonly draft: string;
  /** Copies of the files that go along. */
  readonly files: readonly string[];
}

const placeOf = (chatId: string) => `chat-draft:${chatId}`;

export function keepDraft(chatId: string, { draft, files }: Draft): void {
  if (draft || files.length > 0) localStorage.setItem(placeOf(chatId), JSON.stringify({ draft, files }));
  else localStorage.removeItem(placeOf(chatId));
}

export function keptDraft(chatId: string): Draft {
  try {
    const { draft, files } = JSON.parse(localStorage.getItem(placeOf(chatId)) ?? '{}') as Partial<Draft>;
    return { draft: String(draft ?? ''), files: Array.isArray(files) ? files : [] };
  } catch {
    return { draft: '', files: [] };
  }
}

/** Texts one below the other, and all files. */
export const joined = (one: Draft, other: Draft): Draft => ({
  draft: [one.draft, other.draft].filter(Boolean).join('\n'),
  files: [...new Set([...one.files, ...other.files])],
});
