// Turns for long work in the worker that also paints: while a picture is due, the work rests until it stands.

/** Nobody sees a window that gets no frames: after so many milliseconds its work goes on. */
const longestRest = 100;

/** `turn` is the pause between two slices of work; `due` gives the number of the frame that was asked for, or 0. */
export function turnsBesideFrames(turn: () => Promise<void>, due: () => number): () => Promise<void> {
  let missed = 0;
  return async () => {
    await turn();
    const frame = due();
    if (frame !== 0 && frame !== missed && !(await nextFrame())) missed = frame;
  };
}

/** As `turn`, but for work that nobody waits for: it rests while a person waits for a command. */
export function turnsBehindWork(turn: () => Promise<void>, works: () => boolean): () => Promise<void> {
  return async () => {
    do await turn();
    while (works());
  };
}

/** Whether a frame came. */
function nextFrame(): Promise<boolean> {
  return new Promise(done => {
    const timer = setTimeout(() => done(false), longestRest);
    requestAnimationFrame(() => {
      clearTimeout(timer);
      done(true);
    });
  });
}
