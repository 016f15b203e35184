import { textFiles, uploadPaths } from '../checks/files.ts';
import { frameRequest } from '../checks/frames.ts';
import { deviceFile, sendFiles } from '../checks/messages.ts';
import { boundedString, normalizeAnchor, optional, orNull, uuid, uuids } from '../checks/values.ts';
import { type Handlers, handle, handleFrom, type ServiceOf, type WindowServiceOf } from '../handler.ts';
import { MAX_EXPORT, MAX_NORIVA_FILE_BYTES, MAX_TITLE } from '../limits.ts';
import type { IpcInvoke } from '../tables/requests.ts';

type Files = typeof IpcInvoke.files;
type Operations = ServiceOf<Files>;

export interface FilesDeps {
  files: Omit<Operations, 'htmlFrame' | 'attachTodo' | 'attachSession'> & {
    attachToTodo: Operations['attachTodo'];
    attachToSession: Operations['attachSession'];
  };
  htmlFrame: WindowServiceOf<Files>['htmlFrame'];
}

export function filesHandlers({ files, htmlFrame }: FilesDeps): Handlers<Files> {
  return {
    capabilities: handle(() => files.capabilities()),
    prepare: handle((id) => files.prepare(uuid(id))),
    preview: handle((id) => files.preview(uuid(id))),
    previewable: handle((name) => files.previewable(boundedString(name, 1024, 'file name'))),
    open: handle((id) => files.open(uuid(id))),
    reveal: handle((id) => files.reveal(uuid(id))),
    browser: handle((id) => files.browser(uuid(id))),
    htmlFrame: handleFrom((windowId, frame) => htmlFrame(windowId, orNull(frameRequest)(frame))),
    share: handle((id, at) => files.share(uuid(id), normalizeAnchor(at))),
    thumbnail: handle((id) => files.thumbnail(uuid(id))),
    copyImage: handle((id) => files.copyImage(uuid(id))),
    startDrag: handle((id) => files.startDrag(uuid(id))),
    upload: handle((paths) => files.upload(uploadPaths(paths))),
    attach: handle((given, sessionId, key) =>
      files.attach(sendFiles(given, MAX_NORIVA_FILE_BYTES), optional(sessionId, uuid), optional(key, uuid)),
    ),
    attachTodo: handle((file) => files.attachToTodo(deviceFile(file))),
    attachSession: handle((sessionId, given) => {
      const file = deviceFile(given);
      return files.attachToSession(uuid(sessionId), file);
    }),
    download: handle((ids) => files.download(uuids(ids))),
    saveText: handle((name, text) =>
      files.saveText(boundedString(name, MAX_TITLE, 'file name'), boundedString(text, MAX_EXPORT, 'text')),
    ),
    saveTexts: handle((texts) => files.saveTexts(textFiles(texts))),
  };
}
