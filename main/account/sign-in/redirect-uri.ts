/** Where the provider sends the browser back to. It knows this address and no other. */
export const OAUTH_REDIRECT_URI = 'http://127.0.0.1:8765/callback';
