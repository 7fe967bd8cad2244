import { shallowReactive } from 'vue'
import { addLayer } from '../pages/layers'
import { inChinese, type Said } from './wording'

export interface DialogOptions {
  title?: Said
  content: Said
  confirmText?: Said
  cancelText?: Said
  showCancel?: boolean
  /** The action can't be undone, so its button is red. */
  destroys?: boolean
  /** When this resolves, the dialog closes by itself with that answer. */
  until?: Promise<boolean>
}

export interface OpenDialog extends DialogOptions {
  id: number
  answer: (confirmed?: boolean) => void
  answered: Promise<boolean | undefined>
}

export const openDialogs = shallowReactive<OpenDialog[]>([])
let lastId = 0

const questionOf = ({ title = '', content }: DialogOptions) => `${inChinese(title)}\n${inChinese(content)}`

/**
 * A second tap may open the same dialog again. Only the first call gets the answer, and the other one resolves as if
 * the user had gone back.
 */
function show(options: DialogOptions): Promise<boolean | undefined> {
  const same = openDialogs.find((dialog) => questionOf(dialog) === questionOf(options))
  if (same) return same.answered.then(() => undefined)
  let resolve = (_confirmed?: boolean) => {}
  let leave = () => {}
  const dialog: OpenDialog = {
    ...options,
    id: ++lastId,
    answer(confirmed) {
      const index = openDialogs.indexOf(dialog)
      if (index < 0) return
      openDialogs.splice(index, 1)
      leave()
      resolve(confirmed)
    },
    answered: new Promise((settle) => (resolve = settle)),
  }
  openDialogs.push(dialog)
  leave = addLayer(() => dialog.answer())
  void options.until?.then(dialog.answer)
  return dialog.answered
}

const asOptions = (what: Said | DialogOptions) =>
  typeof what === 'string' || 'length' in what ? { content: what } : what

export const dialogs = {
  /** Resolves to true only when the user confirms. Going back means no. */
  confirm: (what: Said | DialogOptions) => show({ showCancel: true, ...asOptions(what) }).then(Boolean),
  /** Offers two actions: true for the first one, false for the other, undefined when the user goes back. */
  choose: (what: DialogOptions) => show({ showCancel: true, ...what }),
  /** Asks before something is lost; the button names the action. */
  destroy: (content: Said, confirmText: Said, cancelText?: Said) =>
    show({ showCancel: true, content, confirmText, cancelText, destroys: true }).then(Boolean),
  /** Asks before the user leaves a page with unsaved changes. */
  discard: (content: Said = '数据未保存,是否退出') => dialogs.destroy(content, '不保存退出', '继续编辑'),
  /** Shows something that must not be missed. */
  alert: (what: Said | DialogOptions) => show({ showCancel: false, ...asOptions(what) }).then(() => {}),
}
