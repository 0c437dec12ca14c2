// What of a conversation goes along with a step. Old pictures and tool outputs go in whole blocks, so that steps share
// their beginning and the model service can read it from its cache.
import type { AssistantModelMessage, ModelMessage, ToolModelMessage } from 'ai';

const PICTURE_BLOCK = 8;
const PICTURE_BYTE_BUDGET = 24 * 1024 ** 2;
const CONTEXT_BUDGET_CHARS = 600_000;
/** Services refuse requests of more than some 30 million letters. */
const attachedBudget = 40_000_000;
const STUB_CHUNK = 10;
const newestKept = 12;
const stubText = '(Earlier tool output omitted. Call the tool again if you need it.)';
const attachedStub = '(Files that came with this message omitted. Ask the person for them if you need them.)';

export interface ContextLimits {
  readonly pictureBlock?: number;
  readonly pictureBytes?: number;
  readonly contextChars?: number;
  readonly stubChunk?: number;
  /** Of the files that came with messages. Those of the newest message always go along. */
  readonly attachedBytes?: number;
}

type Part = { readonly type: string; readonly [field: string]: unknown };

const partsOf = ({ content }: ModelMessage): readonly Part[] =>
  typeof content === 'string' ? [] : (content as unknown as readonly Part[]);

const isMedia = ({ type }: Part) => type === 'image' || type === 'file';

/** The values of a tool's output that are no text. */
function outputPictures(part: Part): readonly Part[] {
  const output = part.output as { readonly type?: string; readonly value?: unknown } | undefined;
  if (part.type !== 'tool-result' || output?.type !== 'content') return [];
  return (output.value as readonly Part[]).filter(({ type }) => type !== 'text');
}

const picturesOf = (message: ModelMessage): readonly Part[] =>
  partsOf(message).flatMap(part => (isMedia(part) ? [part] : outputPictures(part)));

/** A text counts two bytes for each unit, as it lies in memory. */
function bytesOf(picture: Part): number {
  const data = picture.image ?? picture.data ?? picture.url;
  const inner = (data as { readonly data?: unknown } | undefined)?.data ?? data;
  if (typeof inner === 'string') return inner.length * 2;
  return (inner as Uint8Array | undefined)?.byteLength ?? 0;
}

export function measure(messages: readonly ModelMessage[]): {
  readonly text: number;
  readonly pictures: number;
  readonly pictureBytes: number;
} {
  const pictures = new Set(messages.flatMap(picturesOf));
  const text = JSON.stringify(messages, (_, value) =>
    pictures.has(value) ? { type: 'media' } : value,
  ).length;
  const pictureBytes = [...pictures].reduce((sum, picture) => sum + bytesOf(picture), 0);
  return { text, pictures: pictures.size, pictureBytes };
}

/** Pictures that the person attached stay. */
function withoutPictures(message: ModelMessage): ModelMessage {
  if (message.role !== 'tool') return message;
  const content = message.content.map(part => {
    if (part.type !== 'tool-result' || part.output.type !== 'content') return part;
    const texts = part.output.value.map(value => (value.type === 'text' ? value.text : ''));
    const value = `${texts.join('\n')}\n(Earlier preview pictures omitted.)`;
    return { ...part, output: { type: 'text' as const, value } };
  });
  return { ...message, content };
}

const stubbed = (message: ToolModelMessage): ToolModelMessage => ({
  ...message,
  content: message.content.map(part =>
    part.type === 'tool-result' ? { ...part, output: { type: 'text', value: stubText } } : part,
  ),
});

/** The files that came with a person's message follow its text. */
const attachedTo = (message: ModelMessage): readonly Part[] =>
  message.role === 'user' ? partsOf(message).slice(1) : [];

const withoutAttached = (message: ModelMessage): ModelMessage =>
  ({ ...message, content: [partsOf(message)[0], { type: 'text', text: attachedStub }] }) as ModelMessage;

/** The same conversation always gives the same messages. */
export function fitContext(
  messages: readonly ModelMessage[],
  {
    pictureBlock = PICTURE_BLOCK,
    pictureBytes = PICTURE_BYTE_BUDGET,
    contextChars = CONTEXT_BUDGET_CHARS,
    stubChunk = STUB_CHUNK,
    attachedBytes = attachedBudget,
  }: ContextLimits = {},
): ModelMessage[] {
  const shown = messages.flatMap((message, at) => (picturesOf(message).length > 0 ? [at] : []));
  const blocks = Math.ceil(shown.length / pictureBlock);
  let dropped = Math.max(0, blocks - 2) * pictureBlock;
  const withPictures = () => without(messages, shown.slice(0, dropped), withoutPictures);
  while (dropped < shown.length - 1 && measure(withPictures()).pictureBytes > pictureBytes) dropped += 1;
  const fitting = withPictures();
  const outputs = fitting.flatMap(({ role }, at) => (role === 'tool' ? [at] : []));
  const old = Math.max(0, outputs.length - newestKept);
  let result = fitting;
  // The service would refuse a talk that is too long, now and for ever: then new ones go, too, but for the last.
  for (let count = 0; count < outputs.length - 1 && measure(result).text > contextChars; ) {
    count = count < old ? Math.min(old, count + stubChunk) : count + 1;
    result = without(fitting, outputs.slice(0, count), message => stubbed(message as ToolModelMessage));
  }
  const earlier = result.flatMap((message, at) => (attachedTo(message).length > 0 ? [at] : []));
  if (earlier.at(-1) === result.findLastIndex(({ role }) => role === 'user')) earlier.pop();
  const isTooMuch = () =>
    measure(result).text > contextChars ||
    measure(result.filter(({ role }) => role === 'user')).pictureBytes > attachedBytes;
  for (const at of earlier) {
    if (!isTooMuch()) break;
    result = without(result, [at], withoutAttached);
  }
  return result;
}

const without = (
  messages: readonly ModelMessage[],
  places: readonly number[],
  change: (message: ModelMessage) => ModelMessage,
): ModelMessage[] => {
  const changed = new Set(places);
  return messages.map((message, at) => (changed.has(at) ? change(message) : message));
};

const CACHE_MARK = { anthropic: { cacheControl: { type: 'ephemeral' } } } as const;

/** Each step reads from the cache what the step before it wrote there. */
export function withCacheMarks(messages: readonly ModelMessage[]): ModelMessage[] {
  const marked = [messages.length - 1, messages.length - 3].filter(at => at >= 0);
  return without(
    messages,
    marked,
    message =>
      ({
        ...message,
        providerOptions: {
          ...message.providerOptions,
          anthropic: { ...message.providerOptions?.anthropic, ...CACHE_MARK.anthropic },
        },
      }) as ModelMessage,
  );
}

/** Without what only the service that made it can read. */
export function portable(messages: readonly ModelMessage[]): ModelMessage[] {
  return messages.map(message => {
    const { providerOptions: _, ...bare } = message;
    if (typeof bare.content === 'string') return bare as ModelMessage;
    const content = (bare.content as AssistantModelMessage['content'] & readonly Part[])
      .filter(({ type }) => type !== 'reasoning')
      .map(({ providerOptions: __, ...part }) => part);
    return { ...bare, content } as unknown as ModelMessage;
  });
}
