// The editor with those of its rooms that need no other one: for rooms that work with them.
import type { PasteOptions } from './clipboard/paste-options.ts';
import type { MailMerge } from './mailings/mail-merge.ts';
import type { WordSpelling } from './spelling/word-spelling.ts';
import type { FormattingGuides } from './styles/formatting-guides.ts';
import type { TablePointer } from './tables/table-pointer.ts';
import type { CodeEditor } from './typing/code-editor.ts';
import type { FormatState } from './view/format-state.ts';
import type { WordStories } from './view/stories.ts';
import type { WordEditor } from './word-editor.ts';

export interface WordRooms extends WordEditor {
  readonly stories: WordStories;
  readonly format: FormatState;
  readonly merge: MailMerge;
  readonly guides: FormattingGuides;
  readonly codes: CodeEditor;
  readonly tables: TablePointer;
  readonly pasteOptions: PasteOptions;
  readonly spelling: WordSpelling;
}
