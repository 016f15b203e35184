/** What pages are told about the system below them. It goes by the system played, as `process.platform` does. */
import { played } from '../computer/platform.ts';

const SYSTEMS = {
  darwin: {
    agent: 'Macintosh; Intel Mac OS X 10_15_7',
    platform: 'MacIntel',
    name: 'macOS',
    version: '15.5.0',
  },
  win32: { agent: 'Windows NT 10.0; Win64; x64', platform: 'Win32', name: 'Windows', version: '15.0.0' },
  linux: { agent: 'X11; Linux x86_64', platform: 'Linux x86_64', name: 'Linux', version: '' },
};

const { agent, platform, name, version } = SYSTEMS[played];

export const NAVIGATOR_PLATFORM = platform;

export const userAgent = {
  userAgent: `Mozilla/5.0 (${agent}) AppleWebKit/537.36 (KHTML, like Gecko) Chrome/150.0.0.0 Safari/537.36`,
  userAgentMetadata: {
    platform: name,
    platformVersion: version,
    architecture: 'x86',
    model: '',
    mobile: false,
  },
};
