// Numbers at random that are the same for the same seed: what is drawn by them can be drawn again.

const size = 624;
const offset = 397;

/** The Mersenne Twister of Matsumoto and Nishimura (MT19937). Each call gives the next number of 32 bits. */
export function mersenneTwister(seed: number): () => number {
  const state = new Uint32Array(size);
  state[0] = seed;
  for (let at = 1; at < size; at++) {
    const before = state[at - 1]!;
    state[at] = Math.imul(1_812_433_253, before ^ (before >>> 30)) + at;
  }
  let next = size;
  return () => {
    if (next === size) {
      twist(state);
      next = 0;
    }
    let word = state[next++]!;
    word ^= word >>> 11;
    word ^= (word << 7) & 0x9d2c5680;
    word ^= (word << 15) & 0xefc60000;
    return (word ^ (word >>> 18)) >>> 0;
  };
}

function twist(state: Uint32Array): void {
  for (let at = 0; at < size; at++) {
    const word = (state[at]! & 0x80000000) | (state[(at + 1) % size]! & 0x7fffffff);
    state[at] = state[(at + offset) % size]! ^ (word >>> 1) ^ (word & 1 ? 0x9908b0df : 0);
  }
}
