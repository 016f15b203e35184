/** Pictures of a Markdown file: only those that lie beside it, never one from the web. */
import type { MarkdownIt } from 'markdown-it';
import { escapeHtml, tag } from './markup.ts';
import { surroundingsOf } from './surroundings.ts';

export interface PreviewBase {
  /** The file's own address. */
  document: string;
  /** What the address of every picture begins with. */
  base: string;
}

/** The base ends with the file's own folder, which the first part of the path names. */
export function previewBaseOf(document: string): PreviewBase | undefined {
  const [base] = /^[a-z][a-z\d+.-]*:\/\/[^/]*\/[^/]*\//i.exec(document) ?? [];
  return base ? { document, base } : undefined;
}

export function previewImages(md: MarkdownIt) {
  md.renderer.rules.image = (tokens, at, options, env, renderer) => {
    const image = tokens[at];
    const alt = renderer.renderInlineAsText(image?.children ?? [], options, env);
    const src = addressInside(surroundingsOf(env).preview, String(image?.attrGet('src') ?? ''));
    return src ? tag('img', { src, alt, loading: 'lazy' }) : escapeHtml(alt);
  };
}

function addressInside(preview: PreviewBase | undefined, address: string): string | undefined {
  const resolved = preview && URL.parse(address, preview.document)?.href;
  return resolved?.startsWith(preview?.base ?? '') ? resolved : undefined;
}
