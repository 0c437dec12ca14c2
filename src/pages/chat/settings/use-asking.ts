// Asks the main process for something, and knows while it takes and why it failed.
import { useCallback, useState } from 'react';

export function useAsking() {
  const [problem, setProblem] = useState<string>();
  const [busy, setBusy] = useState(0);
  const ask = useCallback(async (work: Promise<unknown>): Promise<void> => {
    setProblem(undefined);
    setBusy(count => count + 1);
    try {
      await work;
    } catch (error) {
      setProblem((error as Error).message);
    } finally {
      setBusy(count => count - 1);
    }
  }, []);
  return { ask, problem, isBusy: busy > 0 };
}
