import { playFile, toast } from '@/platform'

export interface Announcement {
  id: string
  name: string
  /** The sound file. */
  data: string
}

/** The announcements that are waiting to be played, one after the other. */
let taskQueue: Announcement[] = []
let playing: ReturnType<typeof playFile> | undefined

async function playAll() {
  for (let task = taskQueue.shift(); task; task = taskQueue.shift()) {
    const { name, data } = task
    const sound = (playing = playFile(data))
    // A phone call may stop a sound, which then never ends.
    let timer: ReturnType<typeof setTimeout> | undefined
    const timeLimit = new Promise<void>((resolve) => (timer = setTimeout(resolve, 30_000)))
    // A sound that can't be played is still shown as a text.
    await Promise.race([sound.ended, timeLimit]).catch(() => playing === sound && toast(name))
    clearTimeout(timer)
    // Silenced meanwhile.
    if (playing !== sound) return
  }
  playing = undefined
}

/** Plays an announcement for the whole shop. One that is still waiting isn't added twice. */
export function addTask(task?: Announcement) {
  if (!task?.id || !task.data || taskQueue.some(({ id }) => id === task.id)) return
  taskQueue.push(task)
  if (!playing) void playAll()
}

/** Stops the present announcement and drops the waiting ones. */
export function destroy() {
  taskQueue = []
  playing?.stop()
  playing = undefined
}
