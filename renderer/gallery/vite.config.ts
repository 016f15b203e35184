import { defineConfig } from 'vite';

/** Threads load their parts when they need them, as in the application. */
export default defineConfig({ worker: { format: 'es' } });
