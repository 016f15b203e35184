import { useState } from 'react';

/** Sends one answer at a time, and one for each thing that is asked. */
export function useAnswering() {
  const [busy, setBusy] = useState(false);
  const [failed, setFailed] = useState(false);
  const [answered, setAnswered] = useState<ReadonlySet<string>>(new Set());

  /** Says whether it was taken. */
  async function answer(id: string, request: () => Promise<void>): Promise<boolean> {
    if (busy) return false;
    setBusy(true);
    setFailed(false);
    try {
      await request();
      setAnswered((before) => new Set([...before, id]));
      return true;
    } catch {
      setFailed(true);
      return false;
    } finally {
      setBusy(false);
    }
  }

  /** What was answered is still listed until the list has been read again. */
  const isLocked = (id: string) => busy || answered.has(id);
  return { isLocked, failed, answer };
}
