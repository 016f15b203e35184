/**
 * Files are parsed in workers: however long one takes, the window goes on. A worker is made for one
 * file, and what it took of the computer is free again when it has answered.
 */
export type WorkerAnswer<Answer> = { answer: Answer } | { failure: string };

/** Nobody waits longer than that for a file. */
const PATIENCE_MS = 60_000;

export function askWorker<Answer>(
  worker: Worker,
  question: unknown,
  handedOver: Transferable[] = [],
): Promise<Answer> {
  return new Promise<Answer>((resolve, reject) => {
    const patience = setTimeout(() => end(() => reject(new Error('The file takes too long.'))), PATIENCE_MS);

    function end(settle: () => void) {
      clearTimeout(patience);
      worker.terminate();
      settle();
    }

    worker.onmessage = ({ data }: MessageEvent<WorkerAnswer<Answer>>) =>
      end(() => ('answer' in data ? resolve(data.answer) : reject(new Error(data.failure))));
    worker.onerror = ({ message }) => end(() => reject(new Error(message || 'The worker failed.')));
    worker.postMessage(question, handedOver);
  });
}
