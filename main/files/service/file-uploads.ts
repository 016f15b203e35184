/** Files of this computer on their way to the account: into its files, or along with a chat, a to-do or a session. */
import { t } from '../../../catalogs/app-language.ts';
import { describeError, isStatus } from '../../account/back-end/quarro-api-error.ts';
import { AuthRequiredError } from '../../account/sign-in/sign-in-errors.ts';
import type { FileReference } from '../../conversation/message/handed-context.ts';
import { SESSION_ATTACHMENT_SOURCE } from '../../library/records/mapping/map-file.ts';
import type { UploadResult } from '../file-check.ts';
import type { AttachedFiles, DeviceFile, SendFile } from '../send-file.ts';
import { UploadRejected } from '../upload-rejected.ts';
import { MAX_ATTACHMENT_BYTES, MAX_NORIVA_FILE_BYTES } from '../uploads/file-limits.ts';
import { fileNameOf } from '../uploads/file-name.ts';
import type { DecodeImage } from '../uploads/fit-image.ts';
import { lookAtAttachment, type ReadyAttachment } from '../uploads/ready-attachment.ts';
import { ensureFolder, type UploadApi, uploadFile } from '../uploads/upload-file.ts';

const TODO_ATTACHMENTS_DIRECTORY = '/.todo-attachments';
const STORAGE_FULL = 429;

/** The braces are part of the name. */
const chatFolder = (sessionId: string) => `/session_data/{{${sessionId}}}`;
const sessionAttachmentsFolder = (sessionId: string) => `${chatFolder(sessionId)}/attachments`;

export interface FileUploadsDeps {
  api: UploadApi;
  library: { accountId: () => Promise<string> };
  /** Makes the chat that keeps the files of its own first message. */
  reserveChat: (key?: string) => Promise<string>;
  decodeImage: DecodeImage;
  refreshFiles: () => Promise<void>;
  log: (line: string) => void;
}

export interface FileUploads {
  /** One file's failure is its own result, and stops no other. */
  upload: (paths: readonly string[]) => Promise<UploadResult[]>;
  attach: (files: readonly SendFile[], sessionId?: string, key?: string) => Promise<AttachedFiles>;
  attachToTodo: (file: DeviceFile) => Promise<FileReference>;
  attachToSession: (sessionId: string, file: DeviceFile) => Promise<FileReference>;
}

export function createFileUploads(deps: FileUploadsDeps): FileUploads {
  const { api } = deps;
  const knownFolders = new Set<string>();
  const note = (what: string, failure: unknown) => deps.log(`[files] ${what}: ${describeError(failure)}`);
  const refresh = () => deps.refreshFiles().catch((failure) => note('could not refresh the list', failure));

  const signedInAccount = () => deps.library.accountId().catch(() => undefined);

  /** What comes before a file may have taken long enough for somebody else to sign in. */
  async function requireOwner(owner: string | undefined): Promise<void> {
    if ((await signedInAccount()) !== owner) throw new AuthRequiredError();
  }

  /** The system may take its time to draw a photo, too. */
  function lookAt(file: SendFile, maxBytes: number, owner: string | undefined): Promise<ReadyAttachment> {
    return lookAtAttachment(file, maxBytes, async (...given) => {
      const picture = await deps.decodeImage(...given);
      await requireOwner(owner);
      return picture;
    });
  }

  async function uploadOne(path: string, owner: string | undefined): Promise<UploadResult> {
    const name = fileNameOf(path);
    try {
      await requireOwner(owner);
      await uploadFile(api, path);
      return { name, ok: true };
    } catch (failure) {
      note('upload failed', failure);
      return { name, ok: false, error: uploadMessage(failure) };
    }
  }

  /** Sees to the folder, and then lets `send` put the files there. */
  async function uploadInto<Sent>(
    owner: string | undefined,
    folder: string,
    attachments: readonly ReadyAttachment[],
    send: () => Promise<Sent>,
  ): Promise<Sent> {
    const known = `${owner} ${folder}`;
    try {
      await requireOwner(owner);
      if (attachments.some(({ own }) => own) && !knownFolders.has(known)) {
        await ensureFolder(api, folder);
        knownFolders.add(known);
        await requireOwner(owner);
      }
      return await send();
    } catch (failure) {
      // It may have been deleted elsewhere.
      knownFolders.delete(known);
      if (failure instanceof UploadRejected) throw failure;
      note('could not make the folder', failure);
      throw attachFailure(attachments[0]?.name ?? '', failure);
    }
  }

  function send({ name, upload }: ReadyAttachment, folder: string, client = api): Promise<FileReference> {
    return upload(client, folder).catch((failure) => {
      note('attachment upload failed', failure);
      throw attachFailure(name, failure);
    });
  }

  /** All or none: after a failure they go up again, and would then be there twice. */
  function sendAll(attachments: readonly ReadyAttachment[], folder: string): Promise<FileReference[]> {
    const sending = attachments.map((each) => send(each, folder));
    return Promise.all(sending).catch((failure) => {
      for (const [place, { own }] of attachments.entries())
        if (own) sending[place]?.then(({ id }) => api.deleteFiles([id])).catch(() => undefined);
      throw failure;
    });
  }

  async function attachOne(file: DeviceFile, folder: string, client?: UploadApi): Promise<FileReference> {
    const owner = await signedInAccount();
    const ready = await lookAt(file, MAX_ATTACHMENT_BYTES, owner);
    return uploadInto(owner, folder, [ready], () => send(ready, folder, client));
  }

  return {
    async upload(paths) {
      const results: UploadResult[] = [];
      const owner = await signedInAccount();
      for (const path of paths) results.push(await uploadOne(path, owner));
      if (results.some(({ ok }) => ok)) await refresh();
      return results;
    },
    async attach(files, chat, key) {
      const owner = await signedInAccount();
      const ready = await Promise.all(files.map((file) => lookAt(file, MAX_NORIVA_FILE_BYTES, owner)));
      const sessionId = chat ?? (await deps.reserveChat(key));
      const folder = chatFolder(sessionId);
      const uploaded = await uploadInto(owner, folder, ready, () => sendAll(ready, folder));
      await refresh();
      return { ids: uploaded.map(({ id }) => id), sessionId };
    },
    attachToTodo: (file) => attachOne(file, TODO_ATTACHMENTS_DIRECTORY),
    async attachToSession(sessionId, file) {
      const uploaded = await attachOne(file, sessionAttachmentsFolder(sessionId), {
        ...api,
        createFile: (record) =>
          api.createFile({
            ...record,
            sessionId,
            metadata: { ...record.metadata, source: SESSION_ATTACHMENT_SOURCE },
          }),
      });
      await refresh();
      return uploaded;
    },
  };
}

function uploadMessage(failure: unknown): string {
  if (isStatus(failure, STORAGE_FULL)) return t('errors.storage-full');
  return failure instanceof UploadRejected ? failure.message : t('errors.not-uploaded');
}

function attachFailure(name: string, cause: unknown): UploadRejected {
  const key = isStatus(cause, STORAGE_FULL) ? 'files.attach.storage-full' : 'files.attach.not-uploaded';
  return new UploadRejected(t(key, { name }), { cause });
}
