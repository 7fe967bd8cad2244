import { randomUUID } from 'node:crypto'
import { BroadcastChannel, MessageChannel } from 'node:worker_threads'

/** All threads of a process share their channels. With a prefix of its own, no test file hears another one. */
const prefix = randomUUID()
class FileChannel extends BroadcastChannel {
  constructor(name: string) {
    super(prefix + name)
  }
}

// Browsers have these, and the document of a test lacks them.
Object.assign(globalThis, { BroadcastChannel: FileChannel, MessageChannel })
