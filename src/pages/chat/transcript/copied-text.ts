// What somebody copies from a conversation, without the looks of this window: it takes on those of the document or mail
// into which it goes.
import type { ClipboardEvent } from 'react';

/** Without these around them, items and cells would be nothing but text. */
const kept = new Set(['UL', 'OL', 'TABLE', 'TBODY', 'TR']);

/** Puts the selected text into the clipboard, with its formatting; false where nothing of what was said is selected. */
export function copyPlainly({ currentTarget, target, clipboardData }: ClipboardEvent<Element>): boolean {
  const selection = getSelection();
  const isField = target instanceof HTMLInputElement || target instanceof HTMLTextAreaElement;
  if (isField || !selection || selection.isCollapsed) return false;
  const range = selection.getRangeAt(0);
  const texts = currentTarget.querySelectorAll('.chat-reply, .chat-message');
  const selected = [...texts].filter(text => range.intersectsNode(text));
  if (selected.length === 0) return false;
  clipboardData.setData('text/plain', selection.toString());
  clipboardData.setData('text/html', selected.map(text => markupOf(rangeWithin(range, text))).join(''));
  return true;
}

function rangeWithin(range: Range, text: Element): Range {
  const part = range.cloneRange();
  if (!text.contains(range.startContainer)) part.setStart(text, 0);
  if (!text.contains(range.endContainer)) part.setEnd(text, text.childNodes.length);
  return part;
}

function markupOf(range: Range): string {
  const whole = document.createElement('div');
  whole.append(range.cloneContents());
  const { commonAncestorContainer: around } = range;
  for (let outer: Node | null = around; outer && kept.has(outer.nodeName); outer = outer.parentNode) {
    const wrap = outer.cloneNode() as Element;
    wrap.append(...whole.childNodes);
    whole.append(wrap);
  }
  for (const table of whole.querySelectorAll('table')) {
    table.border = '1';
    table.style.borderCollapse = 'collapse';
  }
  for (const link of whole.querySelectorAll<HTMLElement>('.chat-link')) {
    const isAddress = /^(?:https?|mailto):/i.test(link.title);
    const plain = document.createElement(isAddress ? 'a' : 'span');
    if (isAddress) plain.setAttribute('href', link.title);
    plain.append(...link.childNodes);
    link.replaceWith(plain);
  }
  breakLines(whole);
  for (const element of whole.querySelectorAll('[class]')) element.removeAttribute('class');
  return whole.innerHTML;
}

/** Line breaks of texts are seen here, but blanks elsewhere. */
function breakLines(node: Node): void {
  for (const child of [...node.childNodes]) {
    if (child.nodeName === 'PRE') continue;
    if (!(child instanceof Text)) breakLines(child);
    else if (child.data.includes('\n'))
      child.replaceWith(
        ...child.data
          .split('\n')
          .flatMap((line, at) => (at === 0 ? [line] : [document.createElement('br'), line])),
      );
  }
}
