// Draws and compares slides on the threads that work on documents for the agent.
import { officeThreads } from '#main/office/office-threads.ts';
import { type DrawSlides, pictureWidth } from './slide-pictures.ts';

export const drawSlides: DrawSlides = (bytes, slides, signal) =>
  officeThreads.run({ ask: 'pictures', bytes, slides, width: pictureWidth }, signal);

export const compareDecks = (original: Uint8Array, revised: Uint8Array) =>
  officeThreads.run({ ask: 'compare', original, revised });
