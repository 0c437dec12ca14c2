// Draws slides on the threads that work on documents for the agent.
import { officeThreads } from '#main/agent/tools/office/office-threads.ts';
import { type DrawSlides, pictureWidth } from './slide-pictures.ts';

export const drawSlides: DrawSlides = (bytes, slides, signal) =>
  officeThreads.run({ ask: 'pictures', bytes, slides, width: pictureWidth }, signal);
