import { nameByWord } from '../../../main/base/values/text.ts';
import { extensionOf } from '../../../main/conversation/files/file-kinds.ts';

const LANGUAGE_EXTENSIONS = {
  javascript: 'js mjs cjs',
  jsx: 'jsx',
  typescript: 'ts',
  tsx: 'tsx',
  python: 'py',
  ruby: 'rb',
  go: 'go',
  rust: 'rs',
  java: 'java',
  kotlin: 'kt kts',
  swift: 'swift',
  c: 'c h',
  cpp: 'cc cpp hpp',
  csharp: 'cs',
  php: 'php',
  dart: 'dart',
  lua: 'lua',
  r: 'r',
  scala: 'scala',
  shellscript: 'sh bash zsh',
  sql: 'sql',
  json: 'json ipynb',
  jsonl: 'jsonl',
  yaml: 'yaml yml',
  toml: 'toml',
  xml: 'xml',
  html: 'html htm',
  css: 'css',
  scss: 'scss',
  less: 'less',
  vue: 'vue',
  svelte: 'svelte',
} as const;

export type CodeLanguage = keyof typeof LANGUAGE_EXTENSIONS;

const LANGUAGE_BY_EXTENSION = nameByWord<CodeLanguage>(LANGUAGE_EXTENSIONS);

export function languageForFileName(name: string): CodeLanguage | undefined {
  return LANGUAGE_BY_EXTENSION.get(extensionOf(name));
}
