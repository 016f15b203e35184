/** The library's files and what agents made: their copies on this computer, and how pages get to see them. */
import { clipboard, protocol } from 'electron';
import { t } from '../../../catalogs/app-language.ts';
import type { QuarroApi } from '../../account/back-end/back-end-client.ts';
import type { Trace } from '../../base/trace.ts';
import type { AgentsService } from '../../bridge/handlers/agents.ts';
import type { FilesDeps } from '../../bridge/handlers/files.ts';
import { MAX_CHECK_FILES } from '../../bridge/limits.ts';
import { downloadFile } from '../../files/cache/download.ts';
import { createFileCache, type FileCache } from '../../files/cache/file-cache.ts';
import type { DrawSvg } from '../../files/drawings/svg-drawer.ts';
import { outsideFilesDir, readOutside } from '../../files/outputs/daemon-files.ts';
import { outputConversation } from '../../files/outputs/output-conversation.ts';
import { OutputError } from '../../files/outputs/output-error.ts';
import { createOutputs, type Outputs } from '../../files/outputs/outputs.ts';
import { createStoredOutputs } from '../../files/outputs/stored-outputs.ts';
import { inOwnWords } from '../../files/own-words.ts';
import { previewPath, sharePath } from '../../files/previews/system-viewers.ts';
import { THUMB_PX } from '../../files/previews/thumbnails.ts';
import type { HtmlSandbox } from '../../files/sandbox/html-sandbox.ts';
import { FILE_SCHEME } from '../../files/scheme/file-address.ts';
import { createFileProtocolHandler, type FileLookup } from '../../files/scheme/file-protocol.ts';
import { createFilesService, type FilesService } from '../../files/service/files-service.ts';
import { chatReservation } from '../../files/service/reserve-chat.ts';
import { fileLimit } from '../../files/uploads/file-limits.ts';
import { checkFiles } from '../../files/uploads/inspect-file.ts';
import { type UploadApi, uploadFile } from '../../files/uploads/upload-file.ts';
import type { Library } from '../../library/library.ts';
import type { WiredAgentWork } from '../agents/wire-agent-work.ts';
import type { WiredAgents } from '../agents/wire-agents.ts';
import type { MainWindows } from '../shell/wire-windows.ts';
import { type FileDesktop, wireFileDesktop } from './wire-file-desktop.ts';
import { wireHtmlSandbox } from './wire-html-sandbox.ts';

export interface FilesSurroundings {
  platform: NodeJS.Platform;
  inUserData: (...path: string[]) => string;
  api: QuarroApi;
  trace: Trace;
  library: Pick<Library, 'accountId' | 'getFileInfo' | 'getAgentConversation' | 'sync' | 'whileArriving'>;
  windows: Pick<MainWindows, 'manager' | 'windowOf'>;
  agents: () => Pick<WiredAgents, 'core' | 'folders' | 'stateDir'>;
  createChat: (key: string) => Promise<string>;
  drawSvg: DrawSvg;
  agentWork: () => Pick<WiredAgentWork, 'agentSends'>;
}

export interface WiredFiles {
  files: {
    bridge: FilesService;
    /** For when the platform is ready: the main windows' pages may load what they were handed. */
    serve: () => void;
    clear: () => Promise<void>;
  };
  outputCopies: { clear: () => Promise<void> };
  neighborCopies: FileCache;
  outputs: Outputs;
  htmlSandbox: HtmlSandbox;
  pages: FilesDeps & { agents: Pick<AgentsService, 'attachments' | 'outputs'> };
}

export function wireFiles(surroundings: FilesSurroundings): WiredFiles {
  const { platform, inUserData, api, library, windows, agents } = surroundings;
  const { accountId } = library;
  const desktop = wireFileDesktop(platform, () => windows.manager.focused()?.native);
  const refreshFiles = () => library.sync('files');
  const uploadApi = { ...api, whileArriving: library.whileArriving };

  const files = createDesktopFiles(surroundings, desktop, uploadApi, refreshFiles);

  const { outputCopies, neighborCopies, neighborCopy } = createStoredOutputs({
    api,
    inUserData,
    accountId,
    now: Date.now,
  });
  const outputs = createOutputs({
    conversation: async (sessionId) => outputConversation(await library.getAgentConversation(sessionId)),
    folders: () => agents().folders.readFolders(),
    idOf: (folder) => agents().core.sharedFolderId(folder),
    outsideFiles: (taskId) => readOutside(outsideFilesDir(agents().stateDir), taskId),
    copies: outputCopies,
    neighborCopy,
    shell: desktop,
    async share(path, at) {
      if (!(await sharePath(desktop, path, at))) throw new OutputError(t('errors.not-shared'));
    },
    preview: (path, name) => previewPath(desktop, path, name),
    copy: (text) => clipboard.writeText(text),
    async save(path) {
      await uploadFile(uploadApi, path);
      // It is there, also when the list can't be read just now.
      await refreshFiles().catch(() => undefined);
    },
    thumbnail: desktop.thumbnail,
    record: (opened) => surroundings.trace('agent_output_opened', () => undefined, opened),
  });
  const htmlSandbox = wireHtmlSandbox({ files: files.bridge, outputs, windowOf: windows.windowOf });

  const lookup: FileLookup = async (id, path) =>
    id.startsWith('out_') ? outputs.lookup(id, path) : undefined;

  return {
    files: { ...files, serve: () => files.serve(lookup) },
    // Windows removes no file that the preview holds.
    outputCopies: { clear: () => outputCopies.clear(desktop.windowsPreview?.close()) },
    neighborCopies,
    outputs,
    htmlSandbox,
    pages: {
      files: files.bridge,
      htmlFrame: inOwnWords('files.page.failed', htmlSandbox.place),
      agents: agentPages(outputs, desktop, surroundings.agentWork),
    },
  };
}

function createDesktopFiles(
  { inUserData, api, library, createChat, drawSvg }: FilesSurroundings,
  desktop: FileDesktop,
  uploadApi: UploadApi,
  refreshFiles: () => Promise<void>,
) {
  const cache = createFileCache({
    root: inUserData('file-cache'),
    accountId: library.accountId,
    download: (fileId, destination) => downloadFile(api, fileId, destination),
    release: desktop.windowsPreview?.release,
    now: Date.now,
  });
  return {
    bridge: createFilesService({
      ...desktop,
      library,
      api: uploadApi,
      cache,
      reserveChat: chatReservation(createChat, () => crypto.randomUUID()),
      refreshFiles,
      log: (line) => console.error(line),
    }),
    serve(first: FileLookup): void {
      const lookup: FileLookup = async (id, path) => (await first(id, path)) ?? cache.lookup(id);
      protocol.handle(FILE_SCHEME, createFileProtocolHandler(lookup, drawSvg));
    },
    clear: () => cache.clear(desktop.windowsPreview?.close()),
  };
}

function agentPages(
  outputs: Outputs,
  desktop: FileDesktop,
  agentWork: FilesSurroundings['agentWork'],
): WiredFiles['pages']['agents'] {
  const check = (paths: string[], destination?: 'noriva') =>
    checkFiles(paths, (path) => desktop.thumbnail(path, THUMB_PX), fileLimit(destination));
  return {
    attachments: {
      pick: async (destination) =>
        check((await desktop.chooseFiles()).slice(0, MAX_CHECK_FILES), destination),
      check,
      thumbnail: (sessionId, attachmentId) =>
        agentWork().agentSends.localThumbnail(attachmentId) ??
        outputs.attachmentThumbnail(sessionId, attachmentId),
      preview: inOwnWords('files.made.failed', outputs.previewAttachment),
    },
    outputs: {
      ...outputs,
      act: inOwnWords('files.made.failed', outputs.act),
      revealOutside: inOwnWords('files.made.failed', outputs.revealOutside),
    },
  };
}
