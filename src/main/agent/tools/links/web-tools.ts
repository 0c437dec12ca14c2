// The tools that look things up on the web. With an account its service searches and reads; pages are read without one, too.
import { z } from 'zod';
import type { Research } from '#main/accounts/service/research.ts';
import { MAX_READ_CHARS } from '#main/agent/own-loop/files/file-tools.ts';
import { fail, ok, type ToolDefinition, tool } from '#main/agent/tools/contract/tool.ts';
import type { AgentToolContext } from '#main/agent/tools/contract/turn.ts';
import { DECLINED_MESSAGE } from '#main/agent/tools/external/external-call.ts';
import { askToOpen } from './ask-to-open.ts';
import { fetchPage } from './fetch-page.ts';

const pagesAtOnce = 5;
const pageChars = 20_000;
const usualResults = 5;

interface WebHost extends Pick<AgentToolContext, 'approve' | 'isGivenAddress'> {
  readonly signal: AbortSignal;
  /** Where there is a service that accounts are with. */
  readonly research?: Research | undefined;
}

export function webTools(host: WebHost): readonly ToolDefinition[] {
  const { signal, research } = host;
  const mayOpen = askToOpen(host, 'web_fetch');
  const fetched = async (urls: readonly string[]) => {
    const answer = await research?.('/desktop/web/fetch', { urls, maxChars: pageChars }).catch(
      () => undefined,
    );
    if (answer !== undefined) return JSON.stringify(answer).slice(0, MAX_READ_CHARS);
    return (await Promise.all(urls.map(url => fetchPage(url, signal)))).join('\n\n');
  };
  const search = tool(
    'web_search',
    'Search the web. Returns titles, URLs and snippets; cite the URLs you use.',
    { query: z.string().min(1), max_results: z.int().min(1).max(10).optional() },
    async ({ query, max_results: maxResults = usualResults }) => {
      try {
        return ok(JSON.stringify(await research!('/desktop/web/search', { query, maxResults })));
      } catch (error) {
        return fail(error);
      }
    },
    { annotations: { readOnlyHint: true } },
  );
  const read = tool(
    'web_fetch',
    'Read web pages as text (Markdown). Up to 5 http(s) URLs.',
    { urls: z.array(z.url()).min(1).max(pagesAtOnce) },
    async ({ urls }) => {
      const allowed: string[] = [];
      const refused: string[] = [];
      for (const url of urls) ((await mayOpen(url)) ? allowed : refused).push(url);
      const texts = refused.map(url => `${url}: ${DECLINED_MESSAGE}`);
      if (allowed.length === 0) return fail(texts.join('\n'));
      return ok([await fetched(allowed), ...texts].join('\n\n'));
    },
    { annotations: { readOnlyHint: true } },
  );
  return [...(research ? [search] : []), read] as unknown as readonly ToolDefinition[];
}
