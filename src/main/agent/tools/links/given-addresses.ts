// Which addresses a model has been given. One that it composed itself may carry text of the person's files away.
import { documentOf } from '#shared/chat/document-line.ts';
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
  const ofForms = new Set(
    items
      .flatMap(item => (item.type === 'ui' ? (item.message ?? '').split('\n') : []))
      .map(each => each.trim()),
  );
  return items.some(item => {
    const text = item.type === 'user' ? typedText(item.text, ofForms) : foundText(item, fromServers);
    return text !== undefined && addressesIn(text).some(given => keyOf(given) === wanted);
  });
}

/**
 * What the person wrote of a message: neither the answer to a form, whose words are the agent's, nor the name of the
 * document in front, which it may have chosen. Both may stand in a message that waited, among the person's own lines.
 */
function typedText(message: string, ofForms: ReadonlySet<string>): string {
  // What a scripted model is to do isn't the person's word.
  const lines = message.replace(/\[fake-tools\].*?\[\/fake-tools\]/gs, '').split('\n');
  return lines.filter(line => !ofForms.has(line.trim()) && documentOf(line) === undefined).join('\n');
}

function foundText(item: ChatItem, fromServers: boolean): string | undefined {
  if (item.type !== 'tool' || item.status !== 'done') return undefined;
  const gives = item.name === 'web_search' || (fromServers && item.name.startsWith('mcp__'));
  return gives ? item.result : undefined;
}
