// Which addresses a model has been given. One that it composed itself may carry text of the person's files away.
import type { ChatItem } from '#shared/chat/items.ts';

const withScheme = /\bhttps?:\/\/[^\s<>"'`\\]+/gi;
/** Such as "example.com/prices", as people write it. */
const withoutScheme = /(?<![\w@/.-])(?:[\p{L}\d-]+\.)+[a-z]{2,24}(?![\w.-]*@)(?:[/?#][^\s<>"'`\\]*)?/giu;

/** Compared without what never reaches a server. Nothing for what is no address. */
function keyOf(address: string): string | undefined {
  if (!URL.canParse(address)) return undefined;
  const { host, pathname, search } = new URL(address);
  return host + pathname + search;
}

function* addressesIn(text: string): Generator<string> {
  for (const [found] of text.matchAll(withScheme)) {
    yield found;
    // The end of a sentence, or of a link in Markdown.
    yield found.replace(/[.,;:!?)\]}*_]+$/, '');
    yield found.replace(/[)\]].*$/, '');
  }
  for (const [found] of text.matchAll(withoutScheme)) {
    yield `https://${found}`;
    yield `https://${found.replace(/[.,;:!?)\]}*_]+$/, '')}`;
  }
}

/**
 * Whether the person wrote the address in this chat or a search found it; with `fromServers`, also whether a tool of
 * another program answered it.
 */
export function isGivenAddress(address: string, items: readonly ChatItem[], fromServers: boolean): boolean {
  const wanted = keyOf(address);
  if (wanted === undefined) return false;
  return items.some(item => {
    const text = givingText(item, fromServers);
    return text !== undefined && addressesIn(text).some(given => keyOf(given) === wanted);
  });
}

function givingText(item: ChatItem, fromServers: boolean): string | undefined {
  // What a scripted model is to do isn't the person's word.
  if (item.type === 'user') return item.text.replace(/\[fake-tools\].*?\[\/fake-tools\]/gs, '');
  if (item.type !== 'tool' || item.status !== 'done') return undefined;
  const gives = item.name === 'web_search' || (fromServers && item.name.startsWith('mcp__'));
  return gives ? item.result : undefined;
}
