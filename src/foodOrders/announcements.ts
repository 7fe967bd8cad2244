import { playFile, toast } from '@/platform'

export interface Announcement {
  id: string
  name: string
  /** Its sound file. */
  data: string
}

/** What waits to be heard, one after the other. */
let taskQueue: Announcement[] = []
let playing: ReturnType<typeof playFile> | undefined

async function playAll() {
  for (let task = taskQueue.shift(); task; task = taskQueue.shift()) {
    const { name, data } = task
    const own = (playing = playFile(data))
    // What can't be heard can be read.
    await own.ended.catch(() => playing === own && toast(name))
    // Silenced meanwhile.
    if (playing !== own) return
  }
  playing = undefined
}

/** Lets the whole shop hear something. What still waits to be heard isn't said twice. */
export function addTask(task?: Announcement) {
  if (!task?.id || !task.data || taskQueue.some(({ id }) => id === task.id)) return
  taskQueue.push(task)
  if (!playing) void playAll()
}

/** Silences what is heard and what waits. */
export function destroy() {
  taskQueue = []
  playing?.stop()
  playing = undefined
}
