/**
 * The applications that have been connected for one account. What must not be lost is kept for each of them, also
 * while it is away, and sent again until it is acknowledged.
 */
import { randomUUID } from 'node:crypto';
import type { WebSocket } from 'ws';
import type { StoredRecord } from '../../../main/base/values/stored-values.ts';

/** One connection. A silent one takes everything and says nothing, as after a change of networks. */
export interface Line {
  socket: WebSocket;
  isSilent: boolean;
}

interface Device {
  line?: Line;
  /** By what they are about: a newer frame about the same thing replaces an older one. */
  owed: Map<string, { frame: StoredRecord; sentAt: number }>;
}

export type Devices = ReturnType<typeof createDevices>;

export function createDevices() {
  const devices = new Map<string, Device>();

  function write({ line }: Device, frame: StoredRecord | string): void {
    if (line && isUp(line)) line.socket.send(typeof frame === 'string' ? frame : JSON.stringify(frame));
  }

  function repeat(device: Device, olderThanMs: number): void {
    for (const owed of device.owed.values()) {
      if (performance.now() - owed.sentAt < olderThanMs) continue;
      owed.sentAt = performance.now();
      write(device, owed.frame);
    }
  }

  return {
    /** An application has one connection: a new one ends the one before. */
    connect(clientId: string, line: Line): void {
      const device: Device = devices.get(clientId) ?? { owed: new Map() };
      devices.set(clientId, device);
      device.line?.socket.terminate();
      device.line = line;
      repeat(device, 0);
    },
    lineOf: (clientId: string) => devices.get(clientId)?.line,
    lines: () =>
      [...devices.values()].flatMap(({ line }) =>
        line && line.socket.readyState === line.socket.OPEN ? line : [],
      ),

    /** To one application, or to all. Whoever is away misses it. */
    send(frame: StoredRecord | string, clientId?: string): void {
      for (const [id, device] of devices) if (id === (clientId ?? id)) write(device, frame);
    },
    /** To all, until each has acknowledged it. */
    insist(about: string, news: StoredRecord): void {
      const frame = { ...news, messageId: randomUUID() };
      for (const device of devices.values()) {
        device.owed.delete(about);
        device.owed.set(about, { frame, sentAt: performance.now() });
        write(device, frame);
      }
    },
    acknowledge(clientId: string, messageId: unknown): void {
      const owed = devices.get(clientId)?.owed;
      for (const [about, { frame }] of owed ?? []) if (frame.messageId === messageId) owed?.delete(about);
    },
    repeat(olderThanMs: number): void {
      for (const device of devices.values()) repeat(device, olderThanMs);
    },
    unacknowledged: () =>
      [...devices.values()].flatMap(({ owed }) => [...owed.values()].map(({ frame }) => frame)),
  };
}

export function isUp({ socket, isSilent }: Line): boolean {
  return !isSilent && socket.readyState === socket.OPEN;
}
