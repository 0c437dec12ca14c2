// Font files and their stylesheets: however many ask at once, each is fetched once. What came before, the browser
// keeps.

type Fetch = typeof fetch;

const underWay = new Map<string, Promise<unknown>>();

async function once<Result>(url: string, read: () => Promise<Result>): Promise<Result> {
  const request = (underWay.get(url) as Promise<Result> | undefined) ?? read();
  underWay.set(url, request);
  return request.finally(() => underWay.delete(url));
}

/** The files come from an address of their own, to which a page's font rules would send no proof of who asks. */
async function reply(url: string, kind: 'file' | 'stylesheet', fetchFile: Fetch): Promise<Response> {
  const response = await fetchFile(url, { credentials: 'include' });
  if (!response.ok) throw new Error(`Font ${kind} unavailable (${response.status}): ${url}`);
  return response;
}

export const fetchFontFileOnce = (url: string, fetchFile: Fetch = fetch): Promise<ArrayBuffer> =>
  once(url, async () => (await reply(url, 'file', fetchFile)).arrayBuffer());

export const fetchFontStylesheetOnce = (url: string, fetchFile: Fetch = fetch): Promise<string> =>
  once(url, async () => (await reply(url, 'stylesheet', fetchFile)).text());
