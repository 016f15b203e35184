/** A ring's Bluetooth address, as the helpers and the device service write it. */
export function isRingMAC(value: unknown): value is string {
  return typeof value === 'string' && /^(?!00(?::00){5}$)[0-9A-F]{2}(?::[0-9A-F]{2}){5}$/.test(value);
}
