// Hands out tickets for several chosen pictures, so that the page reads one for each request: many large photos
// never travel in one message, and the page never names a path.
import { randomUUID } from 'node:crypto';
import type { PickedFile } from '#shared/channels/media/picked-files.ts';
import { readPickedPictureFile } from './picked-files.ts';

const mostTickets = 200;

export interface PictureTickets {
  issue(paths: readonly string[], extensions: readonly string[]): readonly string[];
  /** Each ticket reads once; null for one that was read, dropped or never issued. */
  read(ticket: unknown): Promise<PickedFile | null>;
}

export function createPickedPictureTickets(newTicket: () => string = randomUUID): PictureTickets {
  const tickets = new Map<string, { readonly path: string; readonly extensions: readonly string[] }>();
  return {
    issue(paths, extensions) {
      const issued = paths.map(path => {
        const ticket = newTicket();
        tickets.set(ticket, { path, extensions });
        return ticket;
      });
      const kept = Math.max(mostTickets, paths.length);
      for (const oldest of tickets.keys()) {
        if (tickets.size <= kept) break;
        tickets.delete(oldest);
      }
      return issued;
    },
    async read(ticket) {
      const picked = typeof ticket === 'string' ? tickets.get(ticket) : undefined;
      if (!picked) return null;
      tickets.delete(ticket as string);
      return readPickedPictureFile(picked.path, picked.extensions);
    },
  };
}
