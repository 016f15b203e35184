/*
 * Declares the requests that open, preview, share, upload, attach and save files. Most of them
 * address a file by its id. `upload` starts from paths on the computer instead, and the attach
 * requests take records that describe the files. Saving comes in two forms: `download` works from
 * file ids, while `saveText` and `saveTexts` take the text itself from the page.
 */
import type { FileReference } from '../../conversation/message/handed-context.ts';
import type { FileCapabilities, PreparedFile, SavedCount, UploadResult } from '../../files/file-check.ts';
import type { FrameAnswer, FrameRequest } from '../../files/html-frame.ts';
import type { AttachedFiles, DeviceFile, SendFile } from '../../files/send-file.ts';
import type { Anchor } from '../../shell/windows/window-records.ts';
import { request } from './operation.ts';

/**
 * `previewable` takes a name, not an id, so it can be asked about a file that has no id yet.
 * `attach` has two optional strings in a row, session id and then key: giving just the key takes
 * `attach(files, undefined, key)`, and without the `undefined` the key would pass as a session id.
 * `attachSession` puts the session id first. `saveText` answers with a boolean but `saveTexts`
 * with a count or null, so their answers need different checks.
 */
export const files = {
  capabilities: request<() => FileCapabilities>(0),
  prepare: request<(fileId: string) => PreparedFile>(1),
  preview: request<(fileId: string) => void>(1),
  previewable: request<(name: string) => boolean>(1),
  open: request<(fileId: string) => void>(1),
  reveal: request<(fileId: string) => void>(1),
  browser: request<(fileId: string) => void>(1),
  /** None takes every frame of the window away. */
  htmlFrame: request<(frame: FrameRequest | null) => FrameAnswer>(1),
  share: request<(fileId: string, at?: Anchor) => void>(2),
  thumbnail: request<(fileId: string) => string | null>(1),
  copyImage: request<(fileId: string) => boolean>(1),
  startDrag: request<(fileId: string) => boolean>(1),
  upload: request<(paths: string[]) => UploadResult[]>(1),
  attach: request<(files: SendFile[], sessionId?: string, key?: string) => AttachedFiles>(3),
  attachTodo: request<(file: DeviceFile) => FileReference>(1),
  attachSession: request<(sessionId: string, file: DeviceFile) => FileReference>(2),
  /** None when the user chose no folder. */
  download: request<(fileIds: string[]) => SavedCount | null>(1),
  saveText: request<(name: string, text: string) => boolean>(2),
  saveTexts: request<(files: { name: string; text: string }[]) => SavedCount | null>(1),
};
