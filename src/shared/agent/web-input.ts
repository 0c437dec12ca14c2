// What happens in a web page that is shown as pictures.

/** What a person or an agent does in a page, in the words of the browser's protocol. */
export interface PageInput {
  readonly kind: 'mouse' | 'key';
  readonly type: string;
  readonly x?: number;
  readonly y?: number;
  readonly button?: string;
  readonly clickCount?: number;
  readonly deltaX?: number;
  readonly deltaY?: number;
  readonly key?: string;
  readonly code?: string;
  readonly text?: string;
  readonly windowsVirtualKeyCode?: number;
  /** Alt 1, Control 2, Meta 4, Shift 8. */
  readonly modifiers?: number;
}
