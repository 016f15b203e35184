type FillRandom = (bytes: Uint8Array<ArrayBuffer>) => void;

const fromPlatform: FillRandom = (bytes) => {
  crypto.getRandomValues(bytes);
};

/**
 * A time-ordered identifier (UUID version 7) for what must be ordered or applied once: a draft keeps its
 * identifier through every retry. Two of the same millisecond are ordered only by chance.
 */
export function uuidv7(now: number = Date.now(), random: FillRandom = fromPlatform): string {
  const bytes = new Uint8Array(16);
  random(bytes);
  const view = new DataView(bytes.buffer);
  view.setUint16(0, Math.floor(now / 2 ** 32) % 2 ** 16);
  view.setUint32(2, now % 2 ** 32);
  view.setUint8(6, (view.getUint8(6) & 0x0f) | 0x70);
  view.setUint8(8, (view.getUint8(8) & 0x3f) | 0x80);

  const digits = Array.from(bytes, (byte) => byte.toString(16).padStart(2, '0')).join('');
  return [
    digits.slice(0, 8),
    digits.slice(8, 12),
    digits.slice(12, 16),
    digits.slice(16, 20),
    digits.slice(20),
  ].join('-');
}

const UUID = /^[0-9a-f]{8}-[0-9a-f]{4}-[1-8][0-9a-f]{3}-[89ab][0-9a-f]{3}-[0-9a-f]{12}$/i;

export function isUuid(value: unknown): value is string {
  return typeof value === 'string' && UUID.test(value);
}
