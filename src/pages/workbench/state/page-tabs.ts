// Tabs that show no document: pages that the agent made, and pages of the internet.
import { kestro } from '#bridge/kestro.ts';
import { Store } from '#pages/shared/store.ts';
import type { ArtifactPage } from '#shared/channels/agent/artifacts.ts';
import type { WebPointer, WebTabFacts, WebTabNews } from '#shared/channels/agent/web-tabs.ts';
import { IPC } from '#shared/channels.ts';
import { tr } from '#types/tr.ts';
import type { Workbench } from './workbench.ts';

interface TabBase {
  /** In front like that of a document. */
  readonly id: string;
  readonly name: string;
}

export interface ArtifactTab extends TabBase {
  readonly artifact: ArtifactPage;
}

export interface WebTab extends TabBase {
  readonly browserId: string;
  readonly facts: WebTabFacts;
  /** The agent works there. */
  readonly isBusy: boolean;
  /**
   * `undefined` is allowed as a value because `heard` takes the pointer away by merging `{
   * pointer: undefined }` into the tab.
   */
  readonly pointer?: WebPointer | undefined;
}

/**
 * The two carry no tag. Code tells them apart by whether `browserId` is in the tab, so an
 * `ArtifactTab` must never get that field.
 */
export type PageTab = ArtifactTab | WebTab;

export const pageTabs = new Store<readonly PageTab[]>([]);

/** The last picture of each web page; only the one in front is drawn. */
export const webPictures = new Store<Readonly<Record<string, string>>>({});

/**
 * A tab with the same id is replaced where it stands, so it keeps its place in the row; a new one
 * goes to the end. The test for -1 matters, as `with(-1, tab)` would overwrite the last tab.
 */
function showPage(workbench: Workbench, tab: PageTab): void {
  const others = pageTabs.state();
  const at = others.findIndex(({ id }) => id === tab.id);
  pageTabs.set(at < 0 ? [...others, tab] : others.with(at, tab));
  workbench.show(tab.id);
}

/** A page has one tab, whatever version of it is asked for. */
export const showArtifact = (workbench: Workbench, artifact: ArtifactPage): void =>
  showPage(workbench, { id: `artifact:${artifact.artifactId}`, name: artifact.title, artifact });

const webId = (browserId: string) => `web:${browserId}`;

const showWeb = (workbench: Workbench, browserId: string, facts: WebTabFacts): void =>
  showPage(workbench, { id: webId(browserId), name: nameOf(facts), browserId, facts, isBusy: false });

/**
 * `||` lets an empty title fall through to the address without its scheme, and an address that is
 * empty after that to the general name.
 */
const nameOf = ({ title, url }: WebTabFacts) => title || url.replace(/^https?:\/\//, '') || tr('Web Page');

export async function openWebPage(workbench: Workbench): Promise<void> {
  const { questions } = workbench;
  const address = await questions.askText({
    kind: 'text',
    message: tr('Which web page?'),
    label: tr('Address'),
    buttons: [tr('Open'), tr('Cancel')],
  });
  if (!address) return;
  // Listening starts before the request, so the news that the page is new can't be missed. The tab
  // is made from that news, not from the answer to the request.
  listen(workbench);
  try {
    await kestro().request(IPC.openWebTab, { address });
  } catch (error) {
    await questions.showError(error);
  }
}

let isListening = false;

/**
 * Once per window, with the first workbench given. A second listener would handle every piece of
 * news twice.
 */
function listen(workbench: Workbench): void {
  if (isListening) return;
  isListening = true;
  kestro().on(IPC.webTabNews, news => heard(workbench, news));
}

const pointerMs = 1500;

/**
 * At most one branch runs: a picture goes only to its own store, then come new, gone and changed.
 * The flags and the picture are taken out first, so what remains in `news` can be merged into a
 * tab as it is.
 */
function heard(workbench: Workbench, { browserId, picture, isNew, isGone, ...news }: WebTabNews): void {
  const id = webId(browserId);
  if (picture !== undefined) webPictures.update({ [browserId]: picture });
  else if (isNew && news.facts) showWeb(workbench, browserId, news.facts);
  else if (isGone) closePage(workbench, id);
  else change(id, news);
  if (news.pointer) setTimeout(() => change(id, { pointer: undefined }), pointerMs);
}

/**
 * An id that no web tab has changes nothing. The name is worked out again only when facts come, so
 * news of the pointer alone leaves it.
 */
function change(id: string, news: Partial<Pick<WebTab, 'facts' | 'isBusy' | 'pointer'>>): void {
  const named = news.facts && { name: nameOf(news.facts) };
  pageTabs.set(
    pageTabs.state().map(tab => (tab.id === id && 'browserId' in tab ? { ...tab, ...news, ...named } : tab)),
  );
}

export function closePage(workbench: Workbench, id: string): void {
  const tabs = pageTabs.state();
  const at = tabs.findIndex(tab => tab.id === id);
  // For an unknown id `at` is -1 and `tabs[-1]` is `undefined`, so closing a page that is already
  // gone ends here.
  const closed = tabs[at];
  if (!closed) return;
  const rest = tabs.filter(tab => tab !== closed);
  pageTabs.set(rest);
  if ('browserId' in closed) void kestro().request(IPC.closeWebTab, { browserId: closed.browserId });
  const { tabs: documents, front } = workbench.tabs.state();
  // The neighbour takes over only if the closed page was in front. Of a, b, c, closing b leaves a,
  // c and shows place 1, c; closing c shows b. With no page left it is the last document, and
  // without one `null`.
  if (front === id) workbench.show((rest[Math.min(at, rest.length - 1)] ?? documents.at(-1))?.id ?? null);
}
