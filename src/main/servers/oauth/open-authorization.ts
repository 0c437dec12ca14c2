// Shows the person the page on which they sign in to a server.
import { appendFile, writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import { UserFacingError } from '#types/errors.ts';
import { tr } from '#types/tr.ts';

export interface AuthorizationHost {
  /** Asks the person, then opens the address in their browser; false when they don't want that. */
  readonly confirmExternal: (address: string) => Promise<boolean>;
  readonly dataFolder: string;
  /** An automated check has nobody who would sign in. */
  readonly testing: boolean;
}

const isThisMachine = ({ hostname }: URL) => /^(?:127\.0\.0\.1|localhost|\[::1\])$/.test(hostname);

const isOpenableAuthorizationUrl = (url: URL): boolean =>
  url.protocol === 'https:' || (url.protocol === 'http:' && isThisMachine(url));

export async function openAuthorization(url: URL, host: AuthorizationHost): Promise<void> {
  const { protocol, href } = url;
  if (!isOpenableAuthorizationUrl(url))
    throw new UserFacingError(
      tr("The server's sign-in page isn't a secure web address ({protocol}).", { protocol }),
    );
  if (!host.testing) {
    if (await host.confirmExternal(href)) return;
    throw new UserFacingError(tr('The sign-in was given up.'));
  }
  await writeFile(join(host.dataFolder, 'test-mcp-oauth-url.txt'), href);
  await appendFile(join(host.dataFolder, 'test-open-external.txt'), `${href}\n`);
  if (isThisMachine(url)) void fetch(href).catch(() => {});
}
