// Serves pages that agents made, and answers what windows ask of them.

import { join } from 'node:path';
import { writeAtomically } from '#main/files/atomic/write.ts';
import type { ArtifactPlace } from '#shared/channels/agent/artifacts.ts';
import { IPC } from '#shared/channels.ts';
import type { Messages, Shell } from '#shell/shell.ts';
import { UserFacingError } from '#types/errors.ts';
import { tr } from '#types/tr.ts';
import { artifactScheme, artifactUrl } from './artifact-address.ts';
import { serveArtifact, withCspMeta } from './artifact-page.ts';
import {
  listArtifactMetas,
  readArtifactVersion,
  readMeta,
  renameArtifactMeta,
  withdrawArtifact,
} from './artifact-store.ts';

/**
 * Gives nothing for an unknown project id, which a page request answers with a 404 and a window's
 * message with an error.
 */
export type RootOf = (workspaceId: string) => string | undefined;

export interface ArtifactHost {
  readonly shell: Pick<Shell, 'application' | 'dialogs' | 'schemes' | 'system'>;
  readonly messages: Pick<Messages, 'answer'>;
}

export function answerArtifacts({ shell, messages }: ArtifactHost, rooms: () => Promise<RootOf>): void {
  // The projects are asked for again at each request, so a change among them counts at once.
  shell.schemes.handle(artifactScheme, async request => serveArtifact(request, await rooms()));
  const rootFor = async ({ workspaceId }: Pick<ArtifactPlace, 'workspaceId'>) => {
    const root = (await rooms())(workspaceId);
    if (!root) throw new UserFacingError(tr('This project isn’t there any more.'));
    return root;
  };
  messages.answer(IPC.artifactPage, async ({ version, workspaceId, artifactId }) => {
    const meta = await readMeta(await rootFor({ workspaceId }), artifactId);
    // A version that the record doesn't name gives null, as a missing page does; no version at all
    // means the newest.
    if (!meta || (version !== undefined && !meta.versions.some(({ n }) => n === version))) return null;
    // An address with "latest" is served as no-store and so follows new versions, while a numbered
    // one may stay cached.
    const address = shell.schemes.pageAddress(
      artifactUrl({ workspaceId, artifactId, version: version ?? 'latest' }),
    );
    return { address, title: meta.title, versions: meta.versions.map(({ n }) => n) };
  });
  messages.answer(IPC.listArtifacts, async ({ workspaceId }) =>
    (await listArtifactMetas(await rootFor({ workspaceId }))).map(({ id, title }) => ({
      workspaceId,
      artifactId: id,
      title,
    })),
  );
  messages.answer(IPC.removeArtifact, async place => {
    const id = place.artifactId;
    // Without a version in the second argument the whole folder goes to the trash. A page that is
    // already gone passes without an error.
    await withdrawArtifact(await rootFor(place), { id }, path => shell.system.moveToTrash(path));
  });
  messages.answer(IPC.renameArtifact, async ({ title, ...place }) => {
    await renameArtifactMeta(await rootFor(place), place.artifactId, title);
  });
  messages.answer(IPC.exportArtifact, async ({ version, ...place }, { window }) => {
    // Read before the dialog opens, so a version published meanwhile doesn't change what is
    // exported.
    const found = await readArtifactVersion(await rootFor(place), place.artifactId, version ?? 'latest');
    if (!found) throw new UserFacingError(tr('This artifact was deleted.'));
    const path = await shell.dialogs.save(window, {
      title: tr('Export Page'),
      path: join(shell.application.folder('downloads'), exportName(found.meta.title, found.version)),
      filters: [{ name: tr('Web page'), extensions: ['html'] }],
    });
    if (!path) return null;
    // "report.htm" stays as it is, and "report.txt" becomes "report.txt.html".
    const file = /\.html?$/i.test(path) ? path : `${path}.html`;
    // A file has no response headers, so the policy has to stand in the page itself.
    await writeAtomically(file, withCspMeta(new TextDecoder().decode(found.bytes)));
    return file;
  });
}

const exportName = (title: string, version: number) => {
  // Version 3 of "Q1/Q2" becomes "Q1 Q2 3.html"; version 1 of "???" has nothing left and becomes
  // "page.html".
  const name = title.replace(/[\\/:*?"<>|]+/g, ' ').trim() || 'page';
  return `${name}${version > 1 ? ` ${version}` : ''}.html`;
};
