// The presenter's end of the road to the audience's display.
import { kestro } from '#bridge/kestro.ts';
import { addedFaces } from '#pages/shared/fonts/page-fonts.ts';
import type { DeckSession } from '#pages/slides/deck/deck-session.ts';
import { IPC } from '#shared/channels.ts';
import type { FromAudience, ToAudience } from './audience-messages.ts';

export interface AudienceHandlers {
  /** It needs to hear what it shows now. */
  changed(): void;
  key(key: string): void;
  /** In shares of the slide. */
  click(x: number, y: number): void;
  /** The slides come back to the presenter's display. */
  closed(): void;
}

export class Audience {
  readonly #road: BroadcastChannel;
  readonly #drawing = Promise.withResolvers<void>();
  readonly #stops: readonly (() => void)[];

  /** Answers once slides can be shown there; nothing where there is only one display. */
  static async open(session: DeckSession, handlers: AudienceHandlers): Promise<Audience | undefined> {
    const name = crypto.randomUUID();
    const audience = new Audience(name, session, handlers);
    const isOpen = await kestro()
      .request(IPC.openAudience, { road: name })
      .catch(error => {
        console.error('The slides stay on this display:', error);
        return false;
      });
    if (!isOpen) {
      audience.#stop();
      return undefined;
    }
    await audience.#drawing.promise;
    return audience;
  }

  private constructor(name: string, session: DeckSession, handlers: AudienceHandlers) {
    this.#road = new BroadcastChannel(name);
    this.#road.onmessage = ({ data }: MessageEvent<FromAudience>) => {
      if (data.kind === 'ready') this.tell({ kind: 'start', faces: addedFaces(), ...session.shown() });
      else if (data.kind === 'drawing') this.#drawing.resolve();
      else if (data.kind === 'resized') handlers.changed();
      else if (data.kind === 'key') handlers.key(data.key);
      else handlers.click(data.x, data.y);
    };
    this.#stops = [
      session.deck.subscribe(() => this.tell({ kind: 'deck', deck: session.deck.state() })),
      kestro().on(IPC.audienceClosed, () => {
        this.#stop();
        // Also when it never came so far.
        this.#drawing.resolve();
        handlers.closed();
      }),
    ];
  }

  tell(message: ToAudience): void {
    this.#road.postMessage(message);
  }

  close(): void {
    this.#stop();
    kestro().message(IPC.closeAudience, undefined);
  }

  #stop(): void {
    for (const stop of this.#stops) stop();
    this.#road.close();
  }
}
