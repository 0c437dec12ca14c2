// Notes are typed into an element of the browser, where their slips are put right as on slides.
import { region } from '#pages/shared/settings/settings.ts';
import { type correctionOf, isCorrecting } from '#pages/shared/typing/corrections.ts';

/** Puts right what stands before the caret, as `find` says; the browser tells of it as of typed text. */
export function correctNotes(root: HTMLElement, find: typeof correctionOf): void {
  const selection = getSelection();
  const { focusNode: node, focusOffset: offset = 0, isCollapsed } = selection ?? {};
  if (!(node instanceof Text) || !isCollapsed || !isCorrecting()) return;
  const before = document.createRange();
  before.setStart(node.parentElement?.closest('p, div') ?? root, 0);
  before.setEnd(node, offset);
  const typed = before.toString().replaceAll('\u00A0', ' ');
  const found = find(typed, root.lang || region());
  const start = typed.length - offset;
  // A word of several looks stays as it is.
  if (found?.text === undefined || found.from < start) return;
  selection!.setBaseAndExtent(node, found.from - start, node, found.to - start);
  document.execCommand('insertText', false, found.text);
  for (let behind = typed.length - found.to; behind > 0; behind--)
    selection!.modify('move', 'forward', 'character');
}
