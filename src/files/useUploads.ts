import { computed, inject, onScopeDispose, shallowReactive, shallowRef, type InjectionKey } from 'vue'
import { showError } from '@/api'
import { dialogs, toast, usePage } from '@/platform'
import type { UploadService } from './uploadServices'
import { useFileTexts } from './texts'

/** A file on its way. It stays, failed, until it is sent again or given up. */
export interface Upload<S = unknown, O = unknown> {
  file: File
  /** What it is for, where a page has several places for files: a line, a card. */
  owner: O
  /** Among those that were chosen with it, counted from 1. */
  place: number
  /** Shows a picture before it is there. */
  preview: string
  percent: number
  failed: boolean
  /** What its service says of it, once it lies there. */
  stored?: S
}

interface Rules<S, O> {
  service: UploadService<S>
  /** Takes what has come into the record, in the order in which it was chosen. Gives back what could not be taken: it is offered another try. */
  keep: (stored: S[], owner: O) => void | S[] | Promise<void | S[]>
  /** How many more the record may get, not counting those on their way. */
  room?: (owner: O) => number
  /** How many may be chosen at a time. */
  atOnce?: number
  /** Said when more are chosen than there is room for. */
  full?: () => string
  /** What is wrong with a file, before it goes up. */
  faultOf?: (file: File) => string | undefined
}

interface Pending {
  /** None is on its way or has failed. */
  areComplete: () => boolean
}
/** A form that waits for the files of its rows provides this. */
export const uploadsOfForm: InjectionKey<{ add: (uploads: Pending) => void }> = Symbol('uploads')

/** What is on its way, for whoever shows it. Written as methods, so that a sheet takes those of any owner. */
export interface Uploads<S = unknown, O = unknown> extends Pending {
  of(owner: O): Upload<S, O>[]
  /** How many more there may be. */
  room(owner: O): number
  add(files: File[], owner?: O): Promise<void>
  retry(upload: Upload<S, O>): Promise<void>
  giveUp(upload: Upload<S, O>): void
  /** What they were for is gone. */
  forget(owner: O): void
}

/** Files on their way to a record: each with its progress, and with another try when it fails. */
export function useUploads<S, O = undefined>({
  service,
  keep,
  room: roomOf = () => Infinity,
  atOnce = Infinity,
  full,
  faultOf,
}: Rules<S, O>): Uploads<S, O> {
  type One = Upload<S, O>
  const t = useFileTexts()
  const items = shallowRef<One[]>([])
  function drop(gone: One[]) {
    for (const { preview } of gone) if (preview) URL.revokeObjectURL(preview)
    items.value = items.value.filter((upload) => !gone.includes(upload))
  }

  async function send(uploads: One[]) {
    for (const upload of uploads) Object.assign(upload, { failed: false, percent: upload.stored ? 100 : 0 })
    const results = await Promise.allSettled(
      uploads.map(
        async (upload) => (upload.stored ??= await service.send(upload.file, (percent) => (upload.percent = percent))),
      ),
    )
    const faults = results.flatMap((result, index) => {
      if (result.status === 'fulfilled') return []
      const { file, place } = uploads[index]
      uploads[index].failed = true
      return t(...service.failed(file, place)) + ((result.reason as Error).message ?? '')
    })
    if (faults.length) toast(faults.join('\n'))

    // Some may have been given up meanwhile, or the page left.
    const come = uploads.filter((upload) => upload.stored && items.value.includes(upload))
    if (!come.length) return
    let left: S[] = []
    try {
      left =
        (await keep(
          come.map(({ stored }) => stored!),
          come[0].owner,
        )) ?? []
    } catch (error) {
      showError(error)
      left = come.map(({ stored }) => stored!)
    }
    const waiting = come.filter(({ stored }) => left.includes(stored!))
    for (const upload of waiting) upload.failed = true
    drop(come.filter((upload) => !waiting.includes(upload)))
  }

  const uploads: Uploads<S, O> = {
    of: (owner: O) => items.value.filter((upload) => upload.owner === owner),
    room: (owner: O) => Math.max(0, roomOf(owner) - uploads.of(owner).length),
    areComplete: () => !items.value.length,

    add(files: File[], owner: O = undefined as O) {
      const faults = [...new Set(files.flatMap((file) => faultOf?.(file) ?? []))]
      const sound = files.filter((file) => !faultOf?.(file))
      const free = Math.min(atOnce, uploads.room(owner))
      if (sound.length > free) faults.push(full?.() ?? t('uploadsFull', '还能添加{0}个', free))
      if (faults.length) toast(faults.join('\n'))
      const added = sound.slice(0, free).map((file) =>
        shallowReactive<One>({
          file,
          owner,
          place: files.indexOf(file) + 1,
          preview: file.type.startsWith('image/') ? URL.createObjectURL(file) : '',
          percent: 0,
          failed: false,
        }),
      )
      items.value = [...items.value, ...added]
      return added.length ? send(added) : Promise.resolve()
    },
    retry: (upload: One) => send([upload]),
    giveUp: (upload: One) => drop([upload]),
    forget: (owner: O) => drop(uploads.of(owner)),
  }
  const isSaid = computed(() => items.value.some(({ file }) => !file.type.startsWith('image/')))
  usePage().onLeave(
    () =>
      uploads.areComplete() ||
      dialogs.confirm(
        isSaid.value
          ? t('filesNotUploaded', '还有文件没有上传，确定离开吗？')
          : t('photosNotUploaded', '还有照片没有上传，确定离开吗？'),
      ),
  )
  onScopeDispose(() => drop(items.value))
  inject(uploadsOfForm, undefined)?.add(uploads)
  return uploads
}
