/**
 * Arguments that the core takes, for every request that a page can make. The type asks for each entry of the
 * bridge's table, so a new request can't be left out. They are made in this order: what deletes comes last.
 */
import type { CoreUsageLease } from '../../main/account/core-usage/page-records.ts';
import type { Request } from '../../main/bridge/tables/operation.ts';
import type { IpcInvoke } from '../../main/bridge/tables/requests.ts';
import { DEFAULT_COLUMNS } from '../../main/shell/windows/window-records.ts';
import { namedId } from '../../standins/services/accounts/named-id.ts';

type Calls<Table> = {
  [Name in keyof Table]: Table[Name] extends Request<infer Call> ? Parameters<Call> : Calls<Table[Name]>;
};

/** What the signed-in account and its computer really have. */
export interface Belongings {
  lease: CoreUsageLease;
  recording: string;
  todo: string;
  file: string;
  person: string;
  thread: string;
  device: string;
  meeting: string;
  line: string;
  app: { bundleId: string; path: string };
  /** A file on this computer, and the folder that it lies in. */
  path: string;
  folder: string;
}

/** Nothing has this id: a service that is asked for it refuses in its own words. */
const none = namedId('nothing');
const chat = namedId('main chat');
const at = '2026-03-01T09:30:00.000Z';
const output = `out_${'a'.repeat(22)}`;
const attachment = `att_${'a'.repeat(22)}`;
const PNG = new Uint8Array([137, 80, 78, 71, 13, 10, 26, 10]);
const JPEG = new Uint8Array([255, 216, 255, 217]);

export function everyRequest(own: Belongings): Calls<typeof IpcInvoke> {
  const { lease, recording, todo, file, person, meeting } = own;
  const pasted = { kind: 'pasted', name: 'a.txt', mime: 'text/plain', bytes: new Uint8Array([49]) } as const;
  return {
    productAnalytics: {
      capture: [lease, { event: 'activation.transcript_viewed', properties: { session_id: recording } }],
    },
    coreUsage: {
      context: [],
      append: [
        lease,
        {
          kind: 'input',
          inputId: none,
          feature: 'ask',
          source: 'desktop',
          eventId: none,
          clockId: none,
          occurredAtMs: Date.now(),
          monotonicMs: 1,
        },
      ],
      probe: [lease, { probeId: none, clockId: none, sentMonotonicMs: 1 }],
    },
    core: {
      getStatus: [],
      startMeetingNotes: [],
      setMeetingApp: [own.app.bundleId, 'ask'],
      addMeetingApp: [],
      meetingAppIcon: [own.app.path],
      resumeMeetingNotes: [],
      setMeetingTranscribe: ['live'],
      setMeetingDevices: [{ microphone: null, meetingAudio: 'all' }],
      answerMeetingExplainer: [false],
    },
    liveMeeting: {
      get: [],
      editNotes: [meeting, 0, 'Launch'],
      addToNotes: [meeting, own.line],
      quoteToNotes: [meeting, 'On Friday.', at],
      setPaused: [false],
      notesForSession: [recording],
      end: [meeting],
    },
    files: {
      capabilities: [],
      prepare: [file],
      preview: [file],
      previewable: ['a.pdf'],
      open: [file],
      reveal: [file],
      browser: [file],
      htmlFrame: [null],
      share: [file],
      thumbnail: [file],
      copyImage: [file],
      startDrag: [file],
      upload: [[own.path]],
      attach: [[pasted]],
      attachTodo: [pasted],
      attachSession: [recording, pasted],
      download: [[file]],
      saveText: ['a.txt', 'Tides'],
      saveTexts: [[{ name: 'a.txt', text: 'Tides' }]],
    },
    chat: {
      send: [chat, 'Say hello'],
      create: [],
      answerAsk: [chat, { eventId: none, functionCallId: 'call', answer: 'Yes' }],
      answerApproval: [chat, { eventId: none, functionCallId: 'call', selectedOption: 'Approve' }],
      resumeAuthorization: [
        chat,
        {
          kind: 'authorization_resume',
          authorizationType: 'oauth',
          status: 'connected',
          eventId: none,
          app: 'gmail',
          connectionId: none,
        },
      ],
      retry: [none],
      stop: [none, chat],
      queue: [chat],
      remove: [chat, none],
    },
    agents: agentRequests(own),
    experiments: { get: [] },
    needsYou: { get: [], list: [] },
    presence: { idle: [] },
    conversation: { select: [chat], renew: [chat, true], movedOn: [chat] },
    automations: {
      list: [],
      create: [{ prompt: 'Sum up', timezone: 'UTC', recurrence: 'weekly:fri:17:30' }],
      setActive: [none, false],
      tryNow: [none],
      sessionRuns: [recording],
      runs: [none],
      update: [none, { title: 'Weekly' }],
      clearEnded: [],
      delete: [none],
    },
    connectors: {
      finishAuthorization: [
        none,
        'gmail',
        { connectionId: none, authorizationUrl: 'https://example.com/', expiresAt: at },
      ],
      cancelAuthorization: [none],
      catalog: [],
      search: ['mail'],
      authorize: ['gmail', true],
      reauthorize: ['gmail', none],
      status: ['gmail', none],
      rename: ['gmail', none, 'Work'],
      disconnect: ['gmail', none],
      logo: ['https://logos.invalid/a.png'],
    },
    places: {
      map: [{ sessionId: chat, eventId: none, index: 0, width: 100, theme: 'light' }],
      locationAccess: [],
      turnOnLocation: [],
    },
    weeklyLetter: { get: [], set: [true, 'UTC'] },
    suggestions: { nextMessage: [{ kind: 'noriva', turnId: none, lastUserMessage: 'Hi', reply: 'Hello' }] },
    whatsNew: { get: [], markSeen: ['news'] },
    voice: {
      settings: [],
      setMemoryEnabled: [true],
      setNotificationDetail: ['minimal'],
      askLater: [],
      deletePersonVoiceData: [person],
    },
    contacts: {
      list: [],
      connect: [person, 'jonas@weber.example'],
      link: [person, 'user_jonas'],
      answer: ['user_jonas', true],
      tasks: [],
      resolveTask: [none, 'decline'],
      share: [{ recipientPersonId: person, title: 'Tides', message: 'For you', idempotencyKey: none }],
      unlink: [person],
    },
    people: {
      list: [],
      create: ['Ida'],
      ensureSelf: [],
      update: [person, { notes: 'Pilot' }],
      confirmRelationship: [person, true],
      sessions: [person],
      sessionSpeakers: [recording],
      labelSpeaker: [recording, 1, person],
      undoLabel: [recording, none],
      resolveSuggestion: [recording, none, 'reject'],
      setLineSpeakers: [recording, { eventIds: [none], personId: person }],
      naming: [],
      delete: [person],
    },
    todoSettings: {
      getMode: [],
      setMode: ['proactive'],
      getApprovals: [],
      setApprovals: ['critical_only'],
      getSort: [],
      setSort: ['due'],
      reorder: [[{ id: todo, sortOrder: 1 }]],
      getCollection: [],
      setCollection: ['enabled', true],
    },
    library: libraryRequests(own),
    cache: { put: ['tides', [1]], get: ['tides'] },
    drafts: {
      keep: ['composer:noriva', '{}'],
      read: [],
      left: [],
      takeOver: ['composer:noriva', '{}'],
      handedOver: [],
    },
    account: {
      plan: [],
      managePlan: [],
      exits: [],
      setName: ['Mika', 'Aoyama'],
      setPhoto: [JPEG, 'data:image/jpeg;base64,/9j/2Q=='],
      vocabulary: { list: [], add: ['Almvik'], rename: [none, 'Almviken'], remove: [none] },
      instructions: { get: [], set: ['chat', 'Be brief.'] },
      transcriptionLanguage: { get: [], set: ['en'] },
      aiDataSharing: { get: [], set: [true] },
      memory: {
        get: [],
        save: [{ intent: 'save_view', baseVersionId: none, view: 'about', parts: [{ content: 'Sails' }] }],
        previewImport: [{ source: 'other', text: 'I sail.' }],
        addImported: [{ about: ['Sails'], instructions: [], vocabulary: [] }],
        forget: [],
      },
      audio: { get: [], set: [{ keepOn: 'both' }], chooseRetention: ['forever'], setPrivacyMode: [false] },
    },
    activity: { shareRecap: [PNG, 'noriva-2026-03-01.png'] },
    layout: {
      get: [],
      set: [DEFAULT_COLUMNS],
    },
    dictation: {
      getSettings: [],
      ring: ['scan'],
      openRingSetup: [],
      setPrefs: [{ keepAudio: true }],
      pauseShortcuts: [false],
      getState: [],
      start: [],
      cancel: [],
      undo: [],
      stop: [],
      permissions: [],
      requestPermission: ['microphone'],
      openSettings: ['microphone'],
      history: {
        list: [],
        get: [none],
        retry: [none, 'clipboard'],
        pasteAgain: [none],
        copy: [none],
        useOriginal: [none],
        audio: [none],
        delete: [none],
        clear: [],
      },
    },
    learn: { get: [], finishIntro: [], dismissCard: [] },
    threadOrder: { get: [], change: [{ kind: 'create', id: none, name: 'Port', place: 1, ids: [chat] }] },
    general: {
      get: [],
      setAppearance: ['dark'],
      setLanguage: ['en-US'],
      setOpenAtLogin: [false],
      setShortcut: ['open', null],
      pauseShortcuts: [false],
      checkForUpdates: [],
      restartToUpdate: [],
      openHelp: ['support'],
      openNotificationSettings: [],
    },
    reportProblem: { capture: [], send: [{ message: 'It broke.', screenshot: null }] },
    app: { openExternal: ['https://example.com/'], openGuide: ['/'], setTimeZone: ['Europe/Berlin'] },
    window: {
      getState: [],
      setTabs: [{ tabs: [{ route: { section: 'todos' } }], active: 0 }],
      setHasList: [true],
      setSidebarRail: [false],
      setCanAttach: [true],
      showMenu: [[{ id: 'copy', label: 'Copy' }]],
      openInNewWindow: [{ section: 'todos' }],
    },
    auth: {
      getState: [],
      signInProviders: [],
      signOut: [],
      sendEmailCode: ['jonas@weber.example'],
      resendEmailCode: [],
      submitEmailCode: ['000000'],
      submitAccountFields: [{ first_name: 'Jonas' }, 0],
      signInWithBrowser: ['google'],
      cancelSignIn: [],
    },
  };
}

function libraryRequests({ recording, todo, file }: Belongings): Calls<typeof IpcInvoke.library> {
  const tags = { add: ['Port'], remove: [] };
  return {
    listSessions: ['recording'],
    activityCaptures: [{ includeRemoved: true }],
    getSession: [recording],
    sessionAttachments: [recording],
    getTranscriptPage: [recording, '0'],
    markRead: [chat, at],
    renameSession: [recording, 'Tides'],
    shareSession: [recording, { transcript: true }],
    stopSharing: [recording],
    transcribeSession: [recording],
    editYourNotes: [recording, 'Tides'],
    updateNotesFromYourNotes: [recording],
    refreshSession: [recording],
    pinSessions: [[chat], true],
    detachSessions: [[chat]],
    setMainChat: [chat],
    rateReply: [chat, none, { rating: 'up' }],
    search: ['tides'],
    listTodos: [['open']],
    todoChanges: [0],
    getTodo: [todo],
    getTodoItself: [todo],
    updateTodo: [todo, { title: 'Tides' }],
    setTodoOwner: [todo, { kind: 'me' }],
    markTodoSeen: [todo],
    createTodo: ['Order fenders'],
    askNorivaTodo: [todo],
    setTodoDone: [todo, true],
    startProposals: [[{ proposalId: none, rev: 0, itemId: todo }]],
    dismissProposals: [none],
    editProposal: [todo, 0, { task: 'Tides' }],
    tagSessions: [[recording], tags],
    tagFiles: [[file], tags],
    renameFile: [file, 'tides.txt'],
    listFiles: [],
    gone: [[{ kind: 'todo', id: todo }]],
    getFile: [file],
    deleteTag: ['session', 'Port'],
    deleteTodo: [todo],
    deleteFiles: [[file]],
    deleteSessions: [[recording]],
  };
}

function agentRequests({ thread, device, path, folder }: Belongings): Calls<typeof IpcInvoke.agents> {
  const session = {
    deviceId: device,
    provider: 'claude',
    threadId: none,
    title: 'Tides',
    folder: 'tides',
    workspaceId: none,
    lastActive: 0,
    busy: false,
  } as const;
  return {
    getStatus: [],
    refresh: [],
    refreshUsage: [],
    listConversations: [],
    getConversation: [thread],
    getConversationNews: [thread, 0],
    setOptions: [thread, { effort: null }],
    moveToFolder: [thread, none],
    openInApp: [thread],
    warm: [thread],
    listComputerSessions: [device],
    openComputerSession: [session],
    readComputerThread: [session],
    refreshHistory: [thread],
    keepFollowing: [thread],
    keepFollowingThread: [session],
    send: [thread, 'Add the tides'],
    retry: [thread, none],
    stop: [thread, none],
    remind: [thread, none],
    tryNow: [thread, none],
    stopBackground: [thread, none],
    redeliver: [thread, none],
    revokeGrant: [none],
    previewUndo: [thread, none],
    undo: [thread, none],
    undoChange: [thread, device, none],
    openChange: [thread, 'docs/TODO.md'],
    review: [thread, { type: 'uncommittedChanges' }],
    reviewTargets: [thread],
    listTools: [thread],
    setTool: [thread, 'mcp', 'tides', true],
    answer: [thread, none, { payloadHash: 'hash', optionId: 'allow' }],
    attachments: {
      pick: [],
      check: [[path]],
      thumbnail: [thread, attachment],
      preview: [thread, attachment],
    },
    outputs: {
      info: [thread, [output]],
      prepare: [thread, output],
      thumbnail: [thread, output],
      stepThumbnail: [thread, 'chart.png'],
      act: [thread, output, 'open'],
      opened: [thread, output, 'inline'],
      revealOutside: [none],
    },
    approvePlan: [none, {}],
    approvePlanWithAgents: [none, {}, { first: 'claude' }],
    runPlanStep: [none, 'first'],
    stopPlan: [none],
    continueChain: [none, none, thread],
    activeChains: [thread],
    stopChain: [none],
    createConversation: ['claude'],
    startThread: [{ provider: 'claude', words: 'Add the moon', requestId: none, messageId: none }],
    startInFolder: ['claude', folder],
    listFolders: [],
    addFolder: [],
    usualFolders: [],
    useUsualFolder: [folder],
    setDefaultFolder: [folder],
    renameFolder: [folder, 'Tides'],
    removeFolder: [folder],
    setPaused: ['codex', true],
    listAcp: [],
    addAcp: [{ name: 'quill', command: process.execPath, args: [] }],
    removeAcp: ['quill'],
    signIn: ['codex'],
    cancelSignIn: [],
    lookAgain: ['codex'],
    connectThisMac: [],
    renameMac: [device, 'Desk'],
    removeMac: [none],
    removeThisMac: [],
  };
}
