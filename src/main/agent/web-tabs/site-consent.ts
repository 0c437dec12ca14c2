// The person is signed in on many sites, and a page that an agent reads may tell it what to do there. Reading is free;
// the person agrees before the agent first acts on a site, before each button, and before what it typed can be sent.

import type { AgentToolContext } from '#main/agent/tools/contract/turn.ts';
import { DECLINED_MESSAGE } from '#main/agent/tools/external/external-call.ts';
import type { ForeignPage } from '#shell/shell.ts';
import { tr } from '#types/tr.ts';
import type { PressEffect } from './page-scripts.ts';

export interface SiteConsent {
  /** Before something is typed or chosen; `sends` when it is sent right away. Fails when the person doesn't agree. */
  type(page: ForeignPage, text: string, sends: boolean): Promise<void>;
  /** Before an element or a key is pressed. */
  press(page: ForeignPage, name: string, effect: PressEffect): Promise<void>;
}

/** For one turn. */
export function siteConsent({ approve }: Pick<AgentToolContext, 'approve'>): SiteConsent {
  /** Where the agent may fill in fields and look around. */
  const sites = new Set<string>();
  /** What was typed on a page since the person last agreed to send something. */
  const typed = new WeakMap<ForeignPage, readonly string[]>();
  const ask = async (page: ForeignPage, input: unknown, question: (site: string) => string) => {
    const site = siteOf(page);
    if (!(await approve?.('browser', input, question(site)))) throw new Error(DECLINED_MESSAGE);
    if (siteOf(page) !== site)
      throw new Error('The page has changed meanwhile. Take a new browser_snapshot.');
    return site;
  };
  const askToAct = async (page: ForeignPage, input: unknown) => {
    if (sites.has(siteOf(page))) return;
    sites.add(
      await ask(page, input, site =>
        tr('The agent wants to click and type on {site}, where you may be signed in.', { site }),
      ),
    );
  };
  const askToSend = async (page: ForeignPage, texts: readonly string[], press?: string) => {
    await ask(page, { ...(press && { press }), typed: texts }, site =>
      tr('The agent wants to send this on {site}.', { site }),
    );
    typed.delete(page);
  };
  const typedIn = (page: ForeignPage) => typed.get(page) ?? [];
  return {
    async type(page, text, sends) {
      if (sends) return askToSend(page, [...typedIn(page), text]);
      await askToAct(page, { type: text });
      typed.set(page, [...typedIn(page), text]);
    },
    async press(page, name, effect) {
      const texts = typedIn(page);
      if (effect === 'focus') await askToAct(page, { press: name });
      else if (texts.length > 0) await askToSend(page, texts, name);
      else if (effect === 'show') await askToAct(page, { press: name });
      else
        await ask(page, { press: name }, site =>
          tr('The agent wants to press “{name}” on {site}, where you may be signed in.', { name, site }),
        );
    },
  };
}

const siteOf = ({ url }: ForeignPage): string => (URL.canParse(url) ? new URL(url).host : url);
