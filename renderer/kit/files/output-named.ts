/** A file that an agent made, as far as a text can name it. */
export interface NamedOutput {
  id: string;
  /** Relative to the shared folder. */
  path: string;
}

/** Agents name their files now by the path from one folder, now from another, now by the name alone. */
export function outputNamed<Output extends NamedOutput>(
  code: string,
  outputs: readonly Output[],
): Output | undefined {
  const name = code.trim().replace(/^\.\//, '');
  if (name === '' || name.endsWith('/')) return undefined;
  return outputs.find(({ path }) => path === name || path.endsWith(`/${name}`) || name.endsWith(`/${path}`));
}
