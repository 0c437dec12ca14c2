// A turn that goes on until this process is killed. It prints what a page would show, a line of JSON for each event.
import { writeSync } from 'node:fs';
import { agentRoom } from './agent-room.ts';

const room = await agentRoom({
  folder: process.argv[2]!,
  deltas: 100_000,
  heard: event => writeSync(1, `${JSON.stringify({ at: Date.now(), event })}\n`),
});
await room.send(room.place(), 'Tell me everything');
