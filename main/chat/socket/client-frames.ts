/** What this computer says on the chat socket, and where that socket is. */
import { present } from '../../base/values/stored-values.ts';
import type { ChatSend } from '../../conversation/message-list/kept-writes.ts';
import type { UserLocation } from '../places/location-reading.ts';

/** What this client can show and do. The back end shapes its replies by it. */
const CLIENT_CAPABILITIES = [
  'stop-run',
  'places-map',
  'ask-card',
  'approvals-dial',
  'steer-run',
  'thread-pill',
];

export type ClientFrame = ChatFrame | { type: 'ack'; requestId: string; messageId: string };
export type ChatFrame = ReturnType<typeof chatFrame>;

/** Where and when the user is. */
export interface Circumstances {
  timeZone: string;
  deviceLocale: string;
  clientDeviceId?: string;
  userLocation?: UserLocation;
}

export function socketAddress(apiUrl: string, clientId: string): string {
  const url = new URL('/im/connect', apiUrl);
  url.protocol = url.protocol === 'http:' ? 'ws:' : 'wss:';
  url.search = new URLSearchParams({ clientId, deviceType: 'web', turnWords: '1' }).toString();
  return url.href;
}

/** One attempt to send a message. The task's id stays the same through all attempts, so it takes effect once. */
export function chatFrame(requestId: string, { key, body }: ChatSend, circumstances: Circumstances) {
  return present({
    type: 'chatWithAI' as const,
    requestId,
    taskId: key,
    sessionId: body.sessionId,
    message: body.text,
    replyTo: body.replyTo,
    sourceSessionId: body.source?.sessionId,
    sourceMessageId: body.source?.messageId,
    control: body.control,
    composition: body.composition,
    thinking: true,
    timeZone: circumstances.timeZone,
    deviceLocale: circumstances.deviceLocale,
    clientCapabilities: CLIENT_CAPABILITIES,
    clientDeviceId: circumstances.clientDeviceId,
    userLocation: circumstances.userLocation,
  });
}
