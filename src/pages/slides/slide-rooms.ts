// The editor with the text that is typed and the slide that is painted: for rooms that work with them.
import type { SlideComments } from './comments/slide-comments.ts';
import type { SlideEditor } from './slide-editor.ts';
import type { FrontSlide } from './stage/front-slide.ts';
import type { TextTyping } from './typing/text-typing.ts';

export interface SlideRooms extends SlideEditor {
  readonly typing: TextTyping;
  readonly front: FrontSlide;
  readonly commentEditor: SlideComments;
}
