// The editor with all that writes into its text: for keys, the pointer and commands.
import type { WordClipboard } from './clipboard/word-clipboard.ts';
import type { WordComments } from './comments/word-comments.ts';
import type { WordEquations } from './equations/word-equations.ts';
import type { WordFind } from './find/word-find.ts';
import type { WordForms } from './forms/word-forms.ts';
import type { SelectedObjects } from './objects/selected-objects.ts';
import type { WordTyping } from './typing/typing.ts';
import type { WordRooms } from './word-rooms.ts';

export interface WordWriting extends WordRooms {
  readonly typing: WordTyping;
  readonly find: WordFind;
  /**
   * Narrows the `objects` that WordRooms takes over from WordEditor: there it is an
   * ObjectSelection, here a SelectedObjects. The second type has to stay assignable to the first,
   * or this interface no longer compiles; the other fields are additions.
   */
  readonly objects: SelectedObjects;
  readonly clipboard: WordClipboard;
  readonly equations: WordEquations;
  readonly forms: WordForms;
  readonly commentEditor: WordComments;
}
