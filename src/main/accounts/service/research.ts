// Looks things up on the web through the account's service.
import { UserFacingError } from '#types/errors.ts';
import { tr } from '#types/tr.ts';
import type { AccountSession } from './account-session.ts';
import { askService, refusalOf } from './backend.ts';

/** One question to the service, and what it answers; fails with a sentence. */
export type Research = (
  path: '/desktop/web/search' | '/desktop/web/fetch',
  question: object,
) => Promise<unknown>;

/** Searching takes its time. */
const timeoutMs = 60_000;

export const researchOf =
  (session: Pick<AccountSession, 'backendAccessToken' | 'target'>): Research =>
  async (path, question) => {
    const token = await session.backendAccessToken();
    if (!token || !session.target) throw new UserFacingError(tr('Sign in to kestro for web research.'));
    const request = { method: 'POST', token, body: question, timeoutMs };
    const { ok, status, body } = await askService(path, session.target.apiUrl, request);
    if (!ok) throw new UserFacingError(refusalOf(body).error ?? tr('Request failed ({status}).', { status }));
    return body ?? {};
  };
