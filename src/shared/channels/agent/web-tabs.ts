// Channels of tabs that show pages of the internet: pictures come, and what the person does goes.
import type { PageInput } from '#shared/agent/web-input.ts';
import { event, message, request } from '#shared/channels/channel.ts';

/** Where the agent is about to act. */
export interface WebPointer {
  readonly x: number;
  readonly y: number;
  readonly rect: { readonly x: number; readonly y: number; readonly width: number; readonly height: number };
  readonly label: string;
}

export interface WebTabFacts {
  readonly title: string;
  readonly url: string;
  readonly isLoading: boolean;
}

export interface WebTabNews {
  readonly browserId: string;
  readonly facts?: WebTabFacts;
  /** A JPEG in Base64. */
  readonly picture?: string;
  /** Its first news: the person or a page opened it. */
  readonly isNew?: true;
  readonly isGone?: true;
  readonly isBusy?: boolean;
  readonly pointer?: WebPointer;
}

export const webTabChannels = {
  /** Answers the tab's name. */
  openWebTab: request<{ readonly address: string }, string>('web:open'),
  /** To an address, or one step: back, again, on. */
  goInWebTab: request<
    { readonly browserId: string; readonly address?: string; readonly step?: number },
    void
  >('web:go'),
  closeWebTab: request<{ readonly browserId: string }, void>('web:close'),
  webTabInput: message<{
    readonly browserId: string;
    readonly input?: PageInput;
    readonly text?: string;
    readonly size?: { readonly width: number; readonly height: number };
  }>('web:input'),
  webTabNews: event<WebTabNews>('web:news'),
};
