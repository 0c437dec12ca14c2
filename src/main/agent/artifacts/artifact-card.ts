// The card that the chat shows in the place of a step that published a page.
import type { ChatItem } from '#shared/chat/items.ts';
import { isArtifactId } from './artifact-address.ts';

export const publishToolName = 'publish_artifact';

interface Published {
  readonly id: string;
  readonly version: number;
  readonly title: string;
  readonly description?: string;
}

export const artifactMarker = (published: Published): string => `[artifact ${JSON.stringify(published)}]`;

/** What the result of a publishing step says of its page. */
function parseArtifactMarker(result: string | undefined): Published | undefined {
  try {
    const marker = /\[artifact (\{.*\})\]/.exec(result ?? '')?.[1];
    const { id, version, title, description } = JSON.parse(marker ?? '') as Partial<Published>;
    if (!isArtifactId(id) || !Number.isSafeInteger(version) || version! < 1 || !title) return undefined;
    return { id, version: version!, title: String(title), ...(description && { description }) };
  } catch {
    return undefined;
  }
}

/** A finished publishing step as its card; every other item as it is. */
export function presentArtifactItem(item: ChatItem): ChatItem {
  if (item.type !== 'tool' || item.status !== 'done' || !item.name.endsWith(publishToolName)) return item;
  const published = parseArtifactMarker(item.result);
  if (!published) return item;
  const { id: artifactId, ...shown } = published;
  return { id: item.id, type: 'artifact', artifactId, ...shown };
}
