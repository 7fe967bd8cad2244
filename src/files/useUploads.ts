import { computed, inject, onScopeDispose, shallowReactive, shallowRef, type InjectionKey } from 'vue'
import { showError } from '@/api'
import { patch } from '@/common'
import { dialogs, toast, usePage } from '@/platform'
import type { UploadService } from './uploadServices'
import { useFileTexts } from './texts'

/** A file being uploaded. After a failure it stays in the list until it is sent again or removed. */
export interface Upload<S = unknown, O = unknown> {
  file: File
  /** The part of the page that the file belongs to, where there are several places for files: a line, a card. */
  owner: O
  /** The file's position among those that were chosen together, from 1. */
  place: number
  /** The address of a picture's preview while it is being uploaded. */
  preview: string
  percent: number
  failed: boolean
  /** The service's answer once the file was uploaded. */
  stored?: S
}

interface Rules<S, O> {
  service: UploadService<S>
  /** Adds uploaded files to the record, in the order in which they were chosen. Returns those it couldn't add, which can then be tried again. */
  keep: (stored: S[], owner: O) => void | S[] | Promise<void | S[]>
  /** How many more files the record may have, not counting those being uploaded. */
  room?: (owner: O) => number
  /** Files that are chosen together stay together: there need only be room for the first of them. */
  takesTogether?: boolean
  /** How many files may be chosen at a time. */
  atOnce?: number
  /** The message when more files are chosen than there is room for. */
  full?: () => string
  /** Why a file can't be uploaded, if so. */
  faultOf?: (file: File) => string | undefined
}

interface Pending {
  /** Whether all uploads are finished, and none has failed. */
  areComplete: () => boolean
}
/** Provided by a form that must wait for the uploads of its rows. */
export const uploadsOfForm: InjectionKey<{ add: (uploads: Pending) => void }> = Symbol('uploads')

/** The running uploads, for the components that show them. Declared as methods, so that a component accepts those of any owner. */
export interface Uploads<S = unknown, O = unknown> extends Pending {
  /** Whether the record can be sent. If a file is still missing, the user is told what to do. */
  mayGoOut(): boolean
  of(owner: O): Upload<S, O>[]
  /** How many more files can be added. */
  room(owner: O): number
  /** What to say when there is no room, where the record has a limit. */
  full?(): string
  add(files: File[], owner?: O): Promise<void>
  retry(upload: Upload<S, O>): Promise<void>
  giveUp(upload: Upload<S, O>): void
  /** Removes the uploads of an owner that no longer exists, such as a deleted line. */
  forget(owner: O): void
}

/** Uploads files to a record. Each upload has its progress, and can be repeated when it fails. */
export function useUploads<S, O = undefined>({
  service,
  keep,
  room: roomOf = () => Infinity,
  takesTogether,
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
    for (const upload of uploads) patch(upload, { failed: false, percent: upload.stored ? 100 : 0 })
    const results = await Promise.allSettled(
      uploads.map(
        async (upload) => (upload.stored ??= await service.send(upload.file, (percent) => (upload.percent = percent))),
      ),
    )
    const faults = results.flatMap((result, index) => {
      if (result.status === 'fulfilled') return []
      const { file, place } = uploads[index]
      uploads[index].failed = true
      return t(...service.failureText(file, place)) + ((result.reason as Error).message ?? '')
    })
    if (faults.length) toast(faults.join('\n'))

    // Leaves out uploads that were cancelled meanwhile, also because the user has left the page.
    const storedUploads = uploads.filter((upload) => upload.stored && items.value.includes(upload))
    if (!storedUploads.length) return
    let filesNotAdded: S[] = []
    try {
      filesNotAdded =
        (await keep(
          storedUploads.map(({ stored }) => stored!),
          storedUploads[0].owner,
        )) ?? []
    } catch (error) {
      showError(error)
      filesNotAdded = storedUploads.map(({ stored }) => stored!)
    }
    const failedUploads = storedUploads.filter(({ stored }) => filesNotAdded.includes(stored!))
    for (const upload of failedUploads) upload.failed = true
    drop(storedUploads.filter((upload) => !failedUploads.includes(upload)))
  }

  const uploads: Uploads<S, O> = {
    of: (owner: O) => items.value.filter((upload) => upload.owner === owner),
    room: (owner: O) => Math.max(0, roomOf(owner) - uploads.of(owner).length),
    full,
    areComplete: () => !items.value.length,
    mayGoOut() {
      if (!uploads.areComplete()) toast(t('filesFirst', '还有文件没有上传，请等待、重试或放弃'))
      return uploads.areComplete()
    },

    add(files: File[], owner: O = undefined as O) {
      const faults = [...new Set(files.flatMap((file) => faultOf?.(file) ?? []))]
      const validFiles = files.filter((file) => !faultOf?.(file))
      const room = uploads.room(owner)
      const allowedCount = Math.min(atOnce, takesTogether && room ? Infinity : room)
      if (validFiles.length > allowedCount) faults.push(full?.() ?? t('uploadsFull', '还能添加{0}个', allowedCount))
      if (faults.length) toast(faults.join('\n'))
      const added = validFiles.slice(0, allowedCount).map((file) =>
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
  usePage().onHold(
    () => !uploads.areComplete(),
    () =>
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
