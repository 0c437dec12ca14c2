// Shows a page that the agent made. Its scripts run, and reach neither the window nor anything else.
import { useEffect, useState } from 'react';
import { kestro } from '#bridge/kestro.ts';
import type { ArtifactPage } from '#shared/channels/agent/artifacts.ts';
import { IPC } from '#shared/channels.ts';
import { tr } from '#types/tr.ts';

export function ArtifactFrame({
  page,
  isThumbnail = false,
}: {
  readonly page: ArtifactPage;
  readonly isThumbnail?: boolean;
}) {
  const { workspaceId, artifactId, version, title } = page;
  const [address, setAddress] = useState<string | null>();
  useEffect(() => {
    kestro()
      .request(IPC.artifactPage, { workspaceId, artifactId, ...(version !== undefined && { version }) })
      .then(
        found => setAddress(found?.address ?? null),
        () => setAddress(null),
      );
  }, [workspaceId, artifactId, version]);
  if (address === undefined) return null;
  if (address === null) return <p className="chat-reason">{tr('This artifact was deleted.')}</p>;
  return (
    <iframe
      className="artifact-frame"
      src={address}
      title={title}
      // Without an origin of its own, and only pages in front may open links.
      sandbox={isThumbnail ? 'allow-scripts' : 'allow-scripts allow-popups'}
      tabIndex={isThumbnail ? -1 : 0}
      inert={isThumbnail}
    />
  );
}
