// Channels of the pages that agents make.
import { request } from '#shared/channels/channel.ts';

export interface ArtifactPlace {
  readonly workspaceId: string;
  readonly artifactId: string;
}

/** A page as a tab shows it. */
export interface ArtifactPage extends ArtifactPlace {
  readonly version?: number;
  readonly title: string;
}

export const artifactChannels = {
  /** Where a page loads one; the newest version when none is named. Null when it was deleted. */
  artifactPage: request<
    ArtifactPlace & { readonly version?: number },
    { readonly address: string; readonly title: string; readonly versions: readonly number[] } | null
  >('artifact:page'),
  /** Those of a project; what was changed last comes first. */
  listArtifacts: request<{ readonly workspaceId: string }, readonly ArtifactPage[]>('artifact:list'),
  /** With all its versions, to the system's trash. */
  removeArtifact: request<ArtifactPlace, void>('artifact:remove'),
  renameArtifact: request<ArtifactPlace & { readonly title: string }, void>('artifact:rename'),
  /** Saves a version as a file; null when the person doesn't want to. */
  exportArtifact: request<ArtifactPlace & { readonly version?: number }, string | null>('artifact:export'),
};
