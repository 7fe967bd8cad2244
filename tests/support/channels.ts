import { BroadcastChannel, MessageChannel } from 'node:worker_threads'

// Browsers have these, and the document of a test lacks them.
Object.assign(globalThis, { BroadcastChannel, MessageChannel })
