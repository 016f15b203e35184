import type { WorkerAnswer } from './ask-worker.ts';

/** The worker's side of `askWorker`. */
export function answerPage<Question, Answer>(work: (question: Question) => Promise<Answer>) {
  const reply = (given: WorkerAnswer<Answer>) => postMessage(given);
  addEventListener('message', ({ data }: MessageEvent<Question>) => {
    work(data).then(
      (answer) => reply({ answer }),
      (error) => reply({ failure: String(error) }),
    );
  });
}
