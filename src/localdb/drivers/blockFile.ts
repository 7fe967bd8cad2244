/** In bytes. */
export const blockSize = 16_384

/** A file in this worker's memory, with the methods that SQLite's library calls on the browser's own files. */
export class BlockFile {
  readonly kind = 'file'
  isOpen = false
  size = 0
  /** The size and the blocks as they are on the disk. */
  private storedSize = 0
  private readonly storedBlocks: Uint8Array<ArrayBuffer>[] = []
  /** The blocks that differ from those on the disk. */
  readonly changedBlocks = new Map<number, Uint8Array<ArrayBuffer>>()

  async createSyncAccessHandle() {
    this.isOpen = true
    return this
  }

  close() {
    this.isOpen = false
  }

  /** `blockFiles.ts` writes the changes after each call. */
  flush() {}

  getSize() {
    return this.size
  }

  /** Calls `use` for each block between two positions, with the part between them. */
  private parts(start: number, end: number, isChange: boolean, use: (part: Uint8Array, done: number) => void) {
    // The error that iOS throws for a file it has closed. The driver then opens its databases again.
    if (!this.isOpen) throw new Error('AccessHandle is closed')
    let at = start
    while (at < end) {
      const index = Math.floor(at / blockSize)
      const from = at % blockSize
      let block = this.changedBlocks.get(index) ?? this.storedBlocks[index] ?? new Uint8Array(blockSize)
      if (isChange && !this.changedBlocks.has(index)) this.changedBlocks.set(index, (block = block.slice()))
      const part = block.subarray(from, from + end - at)
      use(part, at - start)
      at += part.length
    }
  }

  read(target: ArrayBufferView, { at }: { at: number }) {
    const bytes = new Uint8Array(target.buffer, target.byteOffset, target.byteLength)
    const end = Math.min(this.size, at + bytes.length)
    this.parts(at, end, false, (part, done) => bytes.set(part, done))
    return Math.max(0, end - at)
  }

  write(source: ArrayBufferView, { at }: { at: number }) {
    const bytes = new Uint8Array(source.buffer, source.byteOffset, source.byteLength)
    this.parts(at, at + bytes.length, true, (part, done) => part.set(bytes.subarray(done, done + part.length)))
    this.size = Math.max(this.size, at + bytes.length)
    return bytes.length
  }

  truncate(size: number) {
    this.parts(Math.min(size, this.size), Math.max(size, this.size), true, (part) => part.fill(0))
    this.size = size
  }

  /** The blocks that the disk lacks, or all of them. */
  blocks(areAll: boolean) {
    const all = new Map([...(areAll ? this.storedBlocks.entries() : []), ...this.changedBlocks])
    return [...all].filter(([index, block]) => block && index * blockSize < this.size)
  }

  /** Called when the disk has all changes. */
  markStored() {
    for (const [index, block] of this.changedBlocks) this.storedBlocks[index] = block
    this.storedBlocks.length = Math.ceil(this.size / blockSize)
    this.storedSize = this.size
    this.changedBlocks.clear()
  }

  /** Called when the disk has refused the changes. */
  undo() {
    this.size = this.storedSize
    this.changedBlocks.clear()
  }
}
