// Questions to the file system that nobody waits for for long: a network drive that went away may never answer.
import { dirname } from 'node:path';

const answerWithinMs = 2000;

/** Folders that owe an answer. Each further question would hold another thread of this process until it comes. */
const silent = new Set<string>();

/** What `ask` answers about the path, or `otherwise` when that takes too long. */
export function inTime<Answer, Otherwise>(
  path: string,
  ask: (path: string) => Promise<Answer>,
  otherwise: Otherwise,
  withinMs = answerWithinMs,
): Promise<Answer | Otherwise> {
  const folder = dirname(path);
  if (silent.has(folder)) return Promise.resolve(otherwise);
  return new Promise((answered, failed) => {
    const tooLate = setTimeout(() => {
      silent.add(folder);
      answered(otherwise);
    }, withinMs);
    ask(path)
      .finally(() => {
        clearTimeout(tooLate);
        silent.delete(folder);
      })
      .then(answered, failed);
  });
}

/** As long as a drive may need that has to wake up first. */
const longestSilenceMs = 20_000;

/** Fails as if the system had given the drive up, where it never does. */
export async function orTimedOut<Answer>(
  asked: Promise<Answer>,
  withinMs = longestSilenceMs,
): Promise<Answer> {
  let tooLate: NodeJS.Timeout | undefined;
  const silence = new Promise<never>((_, fail) => {
    const error = Object.assign(new Error('The drive does not answer'), { code: 'ETIMEDOUT' });
    tooLate = setTimeout(() => fail(error), withinMs);
  });
  return Promise.race([asked, silence]).finally(() => clearTimeout(tooLate));
}
