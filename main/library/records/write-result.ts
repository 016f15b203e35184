/** A write that may be refused: pages show why by its code. */
export type WriteResult<Value> = { ok: true; value: Value } | { ok: false; code: string };
