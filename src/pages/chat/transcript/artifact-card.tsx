// The card of a page that the agent made: a small picture of it, which opens it in a tab.
import type { Talk } from '#pages/chat/talk.ts';
import type { ArtifactItem } from '#shared/chat/items.ts';
import { tr } from '#types/tr.ts';
import { ArtifactFrame } from './artifact-frame.tsx';

export function ArtifactCard({ item, talk }: { readonly item: ArtifactItem; readonly talk: Talk }) {
  const { artifactId, version, title, description, undone } = item;
  const workspaceId = talk.place?.workspaceId;
  if (!workspaceId) return null;
  if (undone) return <p className="chat-reason">{tr('“{name}” was taken back.', { name: title })}</p>;
  const page = { workspaceId, artifactId, version, title };
  return (
    <button
      type="button"
      className="artifact-card"
      aria-label={tr('Open {name}', { name: title })}
      onClick={() => talk.window.showPage(page)}
    >
      <span className="artifact-picture">
        <ArtifactFrame page={page} isThumbnail />
      </span>
      <strong>{title}</strong>
      {description && <small>{description}</small>}
    </button>
  );
}
