/** The stand-in provider sends the browser back to any port, so that tests can sign in side by side. */
export const OAUTH_REDIRECT_URI = process.env.NORIVA_REDIRECT ?? 'http://127.0.0.1:8765/callback';
