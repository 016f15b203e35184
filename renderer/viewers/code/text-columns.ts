/** How many columns a text takes where all letters are as wide: those of East Asia take two, a tab up to four. */
export function textColumns(text: string): number {
  return text.replaceAll('\t', '    ').replace(/[\u1100-\uffff]/g, '  ').length;
}
