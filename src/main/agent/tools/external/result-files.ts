// Files that other programs' tools answer with, brought into the project, where the person can open them.

import { pictureForModel } from '#main/agent/models/picture-for-model.ts';
import { type NamedPart, nameFor } from '#main/agent/tools/links/linked-names.ts';
import type { ExternalTools, ToolResult } from '#main/servers/connections/external-tool.ts';

type Part = ToolResult['content'][number];

interface CarriedFile extends NamedPart {
  /** Base64. */
  readonly data: string;
}

const MAX_HINTED_LINKS = 10;
const noteKey = 'kestro/saved-file';

/** Whether a part only tells where a file was saved: however long the others are, it reaches the model whole. */
export const isFileNote = (part: Part): boolean => part._meta?.[noteKey] === true;

/** The file that a part carries. */
function fileOf(part: Part): CarriedFile | null {
  if ((part.type === 'image' || part.type === 'audio') && part.data)
    return { data: part.data, mimeType: part.mimeType };
  if (part.type === 'resource' && 'blob' in part.resource) {
    const { blob, mimeType, uri } = part.resource;
    return { data: blob, uri, ...(mimeType && { mimeType }) };
  }
  return null;
}

export interface FileKeeper {
  /** Answers the project path. */
  save(name: string, bytes: Uint8Array): Promise<string>;
  /** The file behind a link; there for servers whose links are saved at once. */
  readonly fetch?: (
    uri: string,
  ) => Promise<{ readonly bytes: Uint8Array; readonly mimeType?: string | undefined }>;
}

/** The same tools, whose files come into the project. `fetch` follows the links of the application's own service. */
export const savingFiles = (
  { tools, origins, call }: ExternalTools,
  { save, fetch }: FileKeeper,
): ExternalTools => ({
  tools,
  origins,
  async call(server, tool, input, signal) {
    const savesLinks = tools.some(each => each.server === server && each.savesLinks);
    const keeper = { save, ...(savesLinks && fetch && { fetch }) };
    return withSavedFiles(await call(server, tool, input, signal), tool, keeper);
  },
});

/** Pictures stay for the model to see; of other files it hears where they are. */
export async function withSavedFiles(
  { content, isError }: ToolResult,
  tool: string,
  keeper: FileKeeper,
): Promise<ToolResult> {
  const parts: Part[] = [];
  const links: Link[] = [];
  let count = 0;
  const keep = async (file: () => Promise<{ readonly bytes: Uint8Array; readonly named: NamedPart }>) => {
    const index = count++;
    try {
      const { bytes, named } = await file();
      parts.push(note(`Saved in the project as ${await keeper.save(nameFor(named, tool, index), bytes)}.`));
      return true;
    } catch (error) {
      parts.push(note(`A file of this result was not saved: ${(error as Error).message}`));
      return false;
    }
  };
  for (const part of content) {
    const file = fileOf(part);
    if (!file) parts.push(part);
    if (part.type === 'image') parts.push(await shown(part));
    if (file) await keep(async () => ({ bytes: Buffer.from(file.data, 'base64'), named: file }));
    else if (part.type === 'resource_link') {
      const { fetch } = keeper;
      const isSaved =
        fetch &&
        (await keep(async () => {
          const { bytes, mimeType } = await fetch(part.uri);
          return { bytes, named: { ...part, mimeType: mimeType ?? part.mimeType } };
        }));
      if (!isSaved) links.push(part);
    }
  }
  if (links.length > 0) parts.push(note(linkHintText(links)));
  return { content: parts, ...(isError && { isError }) };
}

async function shown(part: Extract<Part, { readonly type: 'image' }>): Promise<Part> {
  const picture = await pictureForModel(Buffer.from(part.data, 'base64'));
  return picture
    ? { type: 'image', data: picture.data, mimeType: picture.mediaType }
    : { type: 'text', text: '(A picture of this result can’t be shown.)' };
}

const note = (text: string): Part => ({ type: 'text', text, _meta: { [noteKey]: true } });

interface Link {
  readonly uri: string;
  readonly name?: string;
}

/** Some engines show the model only the text of a result: links are named there. */
export function linkHintText(links: readonly Link[]): string {
  const more = links.length - MAX_HINTED_LINKS;
  return [
    'These links are not saved in the project:',
    ...links.slice(0, MAX_HINTED_LINKS).map(({ uri, name }) => `- ${uri}${name ? ` (${name})` : ''}`),
    ...(more > 0 ? [`- … ${more} more`] : []),
    'To keep the file behind one there (to open, edit or attach it), call save_link with its uri.',
  ].join('\n');
}
