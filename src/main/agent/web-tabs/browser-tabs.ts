// The web pages that windows show in tabs. Each window gets the pictures of its own, and an agent reaches those beside its chat.
import type { Senders } from '#main/windows/send.ts';
import type { WebPointer } from '#shared/channels/agent/web-tabs.ts';
import { IPC } from '#shared/channels.ts';
import type { ForeignPage, ForeignPages, Messages, WindowId } from '#shell/shell.ts';
import { typedAddress } from './typed-address.ts';

/**
 * A page and the window that shows it. The window is set when the tab is added and doesn't change,
 * so ownership is checked against it.
 */
interface BrowserTab {
  readonly browserId: string;
  readonly page: ForeignPage;
  readonly window: WindowId;
}

/** The tabs that one chat may use. */
export interface WebTabs {
  /**
   * Worked out anew at each call, so tabs that opened or closed during a turn are taken into
   * account.
   */
  list(): readonly Pick<BrowserTab, 'browserId' | 'page'>[];
  /** Fails for a tab that isn't one of them. */
  get(browserId: string): ForeignPage;
  /** Shows the person that the agent works there. */
  activity(browserId: string, busy: boolean): void;
  /**
   * Shows where the agent is about to act. Like `activity`, it does nothing for a tab that is
   * gone, where `get` throws.
   */
  pointer(browserId: string, pointer: WebPointer): void;
}

/**
 * Keeps the open tabs in one map, which windows and agents reach by different ways. A window's
 * requests go through `answer` and touch its own tabs; an agent gets a view from `beside`, limited
 * by a test on the window. Entries leave the map when the page reports that it is gone, not when
 * it is asked to close.
 */
export class BrowserTabs {
  readonly #pages: ForeignPages;
  readonly #senders: Pick<Senders, 'sendTo'>;
  readonly #tabs = new Map<string, BrowserTab>();
  /**
   * Counts up and is never set back, so the id of a closed tab can't come to mean another page.
   */
  #last = 0;

  constructor(pages: ForeignPages, senders: Pick<Senders, 'sendTo'>) {
    this.#pages = pages;
    this.#senders = senders;
    // A page opened by another page joins the window of its opener. If the opener is no known tab,
    // no window could show the new page, so it is closed.
    pages.opened(({ page, opener }) => {
      const from = [...this.#tabs.values()].find(tab => tab.page === opener);
      if (from) this.#add(page, from.window);
      else void page.close();
    });
  }

  answer(messages: Pick<Messages, 'answer' | 'listen'>): void {
    // Gives nothing for a tab of another window, and with `?.` such a request then simply has no
    // effect.
    const own = (browserId: string, window: WindowId) => {
      const tab = this.#tabs.get(browserId);
      return tab?.window === window ? tab.page : undefined;
    };
    messages.answer(IPC.openWebTab, async ({ address }, { window }) =>
      this.#add(await this.#pages.open(typedAddress(address)), window),
    );
    messages.answer(IPC.goInWebTab, async ({ browserId, address, step }, { window }) => {
      const page = own(browserId, window);
      // An address goes before a step. The step is checked here at run time, as it comes from a
      // window's message.
      if (address !== undefined) await page?.go(typedAddress(address));
      else if (step === -1 || step === 0 || step === 1) await page?.step(step);
    });
    messages.answer(IPC.closeWebTab, async ({ browserId }, { window }) => own(browserId, window)?.close());
    messages.listen(IPC.webTabInput, ({ browserId, input, text, size }, { window }) => {
      const page = own(browserId, window);
      // One message may carry several of these; they start in this order without waiting for each
      // other. A size of 5000 by 800 becomes 4000 by 800.
      const done = [
        input && page?.input(input),
        text && page?.insertText(text),
        size && page?.resize(Math.min(4000, size.width), Math.min(4000, size.height)),
      ];
      // Nobody waits for an answer to these messages, so a failure, for instance of a page that is
      // just closing, is dropped here instead of going unhandled.
      Promise.all(done).catch(() => undefined);
    });
  }

  /** The window's page is gone, and its web tabs with it. */
  pageLeft(window: WindowId): void {
    // Goes through a copy, since closing a page leads to its removal from the map.
    for (const tab of [...this.#tabs.values()]) if (tab.window === window) void tab.page.close();
  }

  #add(page: ForeignPage, window: WindowId): string {
    const browserId = `tab${++this.#last}`;
    // Stored before the window hears of it, so a request that answers the first news already finds
    // the tab.
    this.#tabs.set(browserId, { browserId, page, window });
    const tell = (news: object) => {
      // When the news can't be delivered the page is closed, so that it doesn't run on without a
      // window.
      if (this.#senders.sendTo(window, IPC.webTabNews, { browserId, ...news }) === null) void page.close();
    };
    // A function, so that title, address and loading state are read afresh for each piece of news.
    const facts = () => ({ facts: { title: page.title, url: page.url, isLoading: page.isLoading } });
    tell({ isNew: true, ...facts() });
    page.changed(() => tell(facts()));
    page.drawn(picture => tell({ picture }));
    page.gone(() => {
      // Removed first, so that whoever acts on the news no longer finds the tab.
      this.#tabs.delete(browserId);
      tell({ isGone: true });
    });
    return browserId;
  }

  /** Those of the windows that show a chat of this kind. */
  beside(isBeside: (window: WindowId) => boolean): WebTabs {
    // The window is tested at each call, so access follows what the window shows at that moment. A
    // tab elsewhere gives the same error as one that doesn't exist.
    const tabOf = (browserId: string) => {
      const tab = this.#tabs.get(browserId);
      if (!tab || !isBeside(tab.window)) throw new Error(`There is no tab ${browserId} in this project.`);
      return tab;
    };
    const tell = (browserId: string, news: object) => {
      const tab = this.#tabs.get(browserId);
      // A missing tab is passed over in silence: an agent's tool also reports the end of its work
      // when the page closed meanwhile.
      if (tab) this.#senders.sendTo(tab.window, IPC.webTabNews, { browserId, ...news });
    };
    return {
      list: () => [...this.#tabs.values()].filter(tab => isBeside(tab.window)),
      get: browserId => tabOf(browserId).page,
      activity: (browserId, isBusy) => tell(browserId, { isBusy }),
      pointer: (browserId, pointer) => tell(browserId, { pointer }),
    };
  }
}
