/** Sound as it travels between programs: 16 bits for each sample, the low byte first. */
const FULL_SCALE = 32767;

export function toPcm16(samples: Float32Array): Uint8Array<ArrayBuffer> {
  const view = new DataView(new ArrayBuffer(samples.length * 2));
  samples.forEach((sample, place) => {
    // The clamp keeps loud samples from wrapping round into the opposite sign. Both ends scale by
    // 32767, so -1 becomes -32767, and 0.5 becomes 16384.
    view.setInt16(place * 2, Math.round(Math.max(-1, Math.min(1, sample)) * FULL_SCALE), true);
  });
  return new Uint8Array(view.buffer);
}

export function fromPcm16(bytes: Uint8Array): Float32Array<ArrayBuffer> {
  // The bytes may be a window into a larger buffer, so the view must start at their own offset.
  const view = new DataView(bytes.buffer, bytes.byteOffset, bytes.byteLength);
  // An odd last byte is dropped: five bytes give two samples.
  const samples = new Float32Array(bytes.length >> 1);
  for (let place = 0; place < samples.length; place++) {
    samples[place] = view.getInt16(place * 2, true) / FULL_SCALE;
  }
  return samples;
}
