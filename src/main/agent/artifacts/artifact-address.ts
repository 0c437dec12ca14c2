// The addresses of pages that an agent made: kestro-artifact://ARTIFACT.PROJECT/latest or …/v/3.

export const artifactScheme = 'kestro-artifact';

export interface ArtifactAddress {
  readonly workspaceId: string;
  readonly artifactId: string;
  readonly version: number | 'latest';
}

/** Letters of either case become one in a host name; nobody guesses such an id. */
export const isArtifactId = (text: unknown): text is string =>
  typeof text === 'string' && /^[a-z0-9]{24,40}$/.test(text);
const isProjectId = (text: string) => /^[a-z0-9][a-z0-9-]{0,62}$/.test(text);

/** What an address names; nothing for any other address. */
export function parseArtifactUrl(raw: string): ArtifactAddress | undefined {
  if (!URL.canParse(raw)) return undefined;
  const { protocol, username, password, port, host, pathname } = new URL(raw);
  if (protocol !== `${artifactScheme}:` || username || password || port) return undefined;
  const [, artifactId = '', workspaceId = ''] = /^([^.]*)\.(.*)$/.exec(host.toLowerCase()) ?? [];
  const number = /^\/v\/([1-9]\d{0,5})$/.exec(pathname)?.[1];
  if (!isArtifactId(artifactId) || !isProjectId(workspaceId) || (pathname !== '/latest' && !number))
    return undefined;
  return { workspaceId, artifactId, version: number ? Number(number) : 'latest' };
}

export const artifactUrl = ({ workspaceId, artifactId, version }: ArtifactAddress): string =>
  `${artifactScheme}://${artifactId}.${workspaceId}/${version === 'latest' ? version : `v/${version}`}`;
