/*
 * Checks file requests and passes them to the file services, mostly with a file's UUID as the only
 * argument. The HTML frame differs: it goes to its own function with the id of the asking window.
 * Its request is rebuilt from a source, a rectangle in view and, optionally, the rectangle of the
 * whole content, all in rounded numbers that must fit together.
 */
import { isFiniteNumber, present, recordOf, type StoredRecord } from '../../base/values/stored-values.ts';
import type { FrameRequest, HtmlSource, Rectangle } from '../../files/html-frame.ts';
import { MAX_NORIVA_FILE_BYTES } from '../../files/uploads/file-limits.ts';
import { outputIdOf } from '../checks/agents.ts';
import { deviceFile, isFileName, sendFiles, uploadPaths } from '../checks/files.ts';
import {
  boundedString,
  fail,
  list,
  normalizeAnchor,
  optional,
  orNull,
  record,
  shortText,
  uuid,
  uuids,
} from '../checks/values.ts';
import { type Handlers, handle, handleFrom, type ServiceOf, type WindowServiceOf } from '../handler.ts';
import { MAX_COORDINATE, MAX_DELETE, MAX_DOWNLOAD, MAX_EXPORT, MAX_TITLE } from '../limits.ts';
import type { IpcInvoke } from '../tables/requests.ts';

type Files = typeof IpcInvoke.files;
type Operations = ServiceOf<Files>;

export interface FilesDeps {
  /**
   * The two attach operations are left out and declared again under clearer names, with their
   * types unchanged.
   */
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
      // The file is checked before the session id, so a bad file is reported first.
      const file = deviceFile(given);
      return files.attachToSession(uuid(sessionId), file);
    }),
    download: handle((ids) => files.download(uuids(ids, MAX_DOWNLOAD))),
    saveText: handle((name, text) =>
      files.saveText(boundedString(name, MAX_TITLE, 'file name'), boundedString(text, MAX_EXPORT, 'text')),
    ),
    saveTexts: handle((texts) => files.saveTexts(textFiles(texts))),
  };
}

function textFiles(value: unknown): { name: string; text: string }[] {
  // An empty list is refused, and one bad entry refuses the whole list, so no part of it is saved.
  return list(value, { least: 1, most: MAX_DELETE }, 'files', (entry) => {
    const file = recordOf(entry);
    const text = shortText(file.text, MAX_EXPORT, 'text');
    return isFileName(file.name) ? { name: file.name, text } : fail('file name');
  });
}

function frameRequest(value: unknown): FrameRequest {
  const request = record(value, 'frame');
  const source = htmlSource(request.source);
  const frameId = optional(request.frameId, (id) => boundedString(id, 64, 'frame'));
  // Null bounds end the reading here: contentBounds and covered are ignored even if given. Source
  // and frame id have been checked by then.
  if (request.bounds === null) return present<FrameRequest>({ source, frameId, bounds: null });
  // The corner of the part in view must be 0 or more, which is why it gets the same check as a
  // width.
  const bounds = rectangle(request.bounds, size);
  // Compared with bounds that are already rounded, so the comparison holds for the very numbers
  // that are handed on.
  const contentBounds = optional(request.contentBounds, (content) =>
    reaching(rectangle(content, offset), bounds),
  );
  // Only the literal true counts; anything else is the same as not given.
  const covered = request.covered === true ? true : undefined;
  return present<FrameRequest>({ source, frameId, bounds, contentBounds, covered });
}

/**
 * The kind decides which ids are read: one for a file, two for an output. Any other kind is
 * refused.
 */
function htmlSource(value: unknown): HtmlSource {
  const source = record(value, 'frame');
  if (source.kind === 'file') return { kind: source.kind, fileId: uuid(source.fileId) };
  if (source.kind !== 'output') return fail('frame');
  return { kind: source.kind, sessionId: uuid(source.sessionId), outputId: outputIdOf(source.outputId) };
}

/**
 * The caller chooses the check for x and y, since bounds start at 0 or above and content at 0 or
 * below. Width and height follow one rule for both.
 */
function rectangle(value: unknown, corner: (value: unknown) => number): Rectangle {
  const { x, y, width, height }: StoredRecord = record(value, 'frame');
  return { x: corner(x), y: corner(y), width: size(width), height: size(height) };
}

function size(value: unknown): number {
  // The range is tested before rounding: 0.4 becomes 0, but -0.4 is refused although it would
  // round to zero.
  return isFiniteNumber(value) && value >= 0 && value <= MAX_COORDINATE ? Math.round(value) : fail('frame');
}

/** Content begins at or before the part in view. Halves round away from it, so that no edge of it shows. */
function offset(value: unknown): number {
  // Math.round takes -2.5 to -2, which would leave a gap at the edge. Rounding 2.5 to 3 and then
  // subtracting gives -3. Subtracting from 0 also turns -0.3 into 0, where a minus sign would give
  // -0.
  return isFiniteNumber(value) && value <= 0 && value >= -MAX_COORDINATE
    ? 0 - Math.round(-value)
    : fail('frame');
}

/**
 * Content must reach the far edges of the part in view. With x at -100 and a view 400 wide, a
 * width of 500 ends exactly at 400 and passes, but 499 ends at 399 and is refused.
 */
function reaching(content: Rectangle, bounds: Rectangle): Rectangle {
  const isWide = content.x + content.width >= bounds.width;
  return isWide && content.y + content.height >= bounds.height ? content : fail('frame');
}
