// The form in which pages get the items of a chat. Steps go without their results and long inputs, so that a long chat
// opens at once; replies that grow go piece by piece.
import { tr } from '#types/tr.ts';
import type { ChatEvent, ChatPlace } from './events.ts';
import type { ChatItem, Json } from './items.ts';

export const VIEW_TEXT = 400;
const REASON_TEXT = 200;
/** What the line of a step names. */
const SUMMARY_INPUT_KEYS = ['path', 'query', 'url', 'uri', 'pattern', 'sheet', 'name', 'title', 'to'];
const SUMMARY_LIST_KEYS = ['paths', 'sheets', 'urls'];

export function viewItem(item: ChatItem): ChatItem {
  if (item.type !== 'tool' || item.partial) return item;
  const { value, cut } = slimValue(item.input);
  if (!cut && item.result === undefined) return item;
  const { result, ...rest } = item;
  const reason = item.status === 'error' && result ? failureReason(result) : undefined;
  return { ...rest, input: value, ...(reason && { result: reason }), partial: true };
}

function slimValue(value: Json): { readonly value: Json; readonly cut: boolean } {
  if (typeof value === 'string')
    return value.length > VIEW_TEXT
      ? { value: `${value.slice(0, VIEW_TEXT)}…`, cut: true }
      : { value, cut: false };
  if (typeof value !== 'object' || value === null) return { value, cut: false };
  const members = Object.entries(value).map(([key, member]) => [key, slimValue(member)] as const);
  const cut = members.some(([, member]) => member.cut);
  if (Array.isArray(value)) return { value: members.map(([, member]) => member.value), cut };
  return { value: Object.fromEntries(members.map(([key, member]) => [key, member.value])), cut };
}

/** What is written for the model, which reads it in full and does better; a person can do nothing about it. */
const mistakes: readonly (readonly [RegExp, () => string])[] = [
  [
    /^(?:AI_InvalidToolInputError\b|Invalid input for tool\b|\w+\[\d+\](?:\.| has no field\b|: There is no edit ))/,
    () => tr('The agent asked for it in a wrong way.'),
  ],
  [
    // Such as “edits[0] (mark_entry): mark_entry.everywhere must be a string”.
    /^\w+\[\d+\] \(([\w.]+)\): \1(?:\.| has no field\b)/,
    () => tr('The agent asked for it in a wrong way.'),
  ],
  [/^(?:AI_NoSuchToolError\b|Model tried to call unavailable tool\b)/, () => tr('There is no such tool.')],
  [/\bThe user did not allow this call\b/, () => tr('You didn’t allow it.')],
];

/** The one line that says why a step failed. */
export function failureReason(result: string): string | undefined {
  const line = result
    .split('\n')
    .map(text => text.trim())
    .find(Boolean);
  const mistake = mistakes.find(([sign]) => sign.test(line ?? ''));
  if (mistake) return mistake[1]();
  const reason = line
    ?.replace(/^MCP error\s*-?\d+:\s*/i, '')
    .replace(/^Error:\s*/, '')
    // Which edit of several it was, the model has to know.
    .replace(/^(?:edits|operations)\[\d+\](?: \([\w.]+\))?:\s*/, '')
    .replace(/:\s*[[({]?$/, '');
  if (!reason) return undefined;
  return reason.length > REASON_TEXT ? `${reason.slice(0, REASON_TEXT)}…` : reason;
}

export function summarizedInput(input: Json): Readonly<Record<string, Json>> {
  if (typeof input !== 'object' || input === null || Array.isArray(input)) return {};
  const record = input as Readonly<Record<string, Json>>;
  const isScalar = (value: Json | undefined) => /^(?:string|number|boolean)$/.test(typeof value);
  const isTextList = (value: Json | undefined) =>
    Array.isArray(value) && value.every(entry => typeof entry === 'string');
  return Object.fromEntries([
    ...SUMMARY_INPUT_KEYS.filter(key => isScalar(record[key])).map(key => [key, record[key]!]),
    ...SUMMARY_LIST_KEYS.filter(key => isTextList(record[key])).map(key => [key, record[key]!]),
  ]);
}

/** `sent` holds the text that pages have of each reply, and is kept up to date. */
export function itemEvent(ids: ChatPlace, item: ChatItem, sent: Map<string, string>): ChatEvent {
  if (item.type !== 'assistant') return { ...ids, op: 'upsert', item: viewItem(item) };
  const known = sent.get(item.id);
  sent.set(item.id, item.text);
  if (known === undefined || !item.text.startsWith(known)) return { ...ids, op: 'upsert', item };
  return { ...ids, op: 'append', itemId: item.id, at: known.length, text: item.text.slice(known.length) };
}
