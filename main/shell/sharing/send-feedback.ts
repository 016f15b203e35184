/** What the makers of the application get of a problem report. */
export interface Feedback {
  message: string;
  tags: { version: string; system: string };
  attachments: { filename: string; data: string | Buffer<ArrayBuffer>; contentType: string }[];
}

export type SendFeedback = (feedback: Feedback) => Promise<void>;

export interface FeedbackSenderDeps {
  key?: string;
  endpoint: string;
  fetch: typeof fetch;
}

/** A picture may be large, and the connection slow. */
const SEND_TIMEOUT_MS = 60_000;

export function createFeedbackSender({ key, endpoint, fetch }: FeedbackSenderDeps): SendFeedback {
  return async ({ message, tags, attachments }) => {
    if (!key) throw new Error('This build has no Sentry DSN.');
    const body = new FormData();
    body.set('key', key);
    body.set('message', message);
    body.set('tags', JSON.stringify(tags));
    for (const { filename, data, contentType } of attachments) {
      body.append('attachments', new Blob([data], { type: contentType }), filename);
    }
    const signal = AbortSignal.timeout(SEND_TIMEOUT_MS);
    const response = await fetch(new URL('feedback', endpoint), { method: 'POST', body, signal });
    if (!response.ok) throw new Error(`The problem report was answered with ${response.status}.`);
  };
}
