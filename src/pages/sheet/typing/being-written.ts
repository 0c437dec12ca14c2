// What somebody is writing on a sheet, wherever that is, until the workbook has it.
import type { CommentDesk } from '#pages/shared/comments/comment-desk.ts';
import type { SheetEquations } from '#pages/sheet/equations/sheet-equations.ts';
import type { NoteField } from '#pages/sheet/notes/note-field.ts';
import type { SheetCommentEdit } from '#pages/sheet/notes/sheet-comments.ts';
import type { ShapeTextField } from '#pages/sheet/objects/shape-text-field.ts';
import type { HeaderField } from '#pages/sheet/view/header-field.ts';
import type { BeingTyped, OpenText } from '#pages/sheet/worker/session/open-entry.ts';
import type { CellTyping } from './cell-typing.ts';

interface Fields {
  readonly typing: CellTyping;
  readonly shapeText: ShapeTextField;
  readonly equations: SheetEquations;
  readonly noteField: NoteField;
  readonly header: HeaderField;
  readonly comments: CommentDesk<SheetCommentEdit>;
}

export class BeingWritten {
  readonly #fields: Fields;

  constructor(fields: Fields) {
    this.#fields = fields;
  }

  get #onObjects(): readonly OpenText[] {
    const { shapeText, equations } = this.#fields;
    return [shapeText.typed, equations.written].filter(text => text !== undefined);
  }

  /** Another one with each letter; nothing while nobody writes. The frame knows of comments. */
  get text(): string | undefined {
    const { typing, noteField, header } = this.#fields;
    const texts = [
      typing.openEntry?.text,
      ...this.#onObjects.map(object => ('text' in object ? object.text : object.markup)),
      noteField.typed,
      header.typed?.text,
    ].filter(text => text !== undefined);
    return texts.length > 0 ? texts.join('\n') : undefined;
  }

  /** For a copy against a crash. */
  async all(): Promise<BeingTyped> {
    const { typing, noteField, header, comments } = this.#fields;
    const [entry, texts, headerText] = [typing.openEntry, this.#onObjects, header.typed];
    return {
      ...(entry && { entry }),
      texts,
      ...(headerText && { header: headerText }),
      comments: await Promise.all([...comments.edits, ...noteField.edits]),
    };
  }

  /** What is written on objects goes into the workbook, and their fields stay open. */
  keepOnObjects(): void {
    this.#fields.shapeText.keep();
    this.#fields.equations.keep();
  }
}
