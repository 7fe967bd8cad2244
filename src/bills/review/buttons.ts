import type { Status } from './status'

/** What may be done to a bill. "quickAudit" completes it in one step. */
export type ReviewEvent = 'send' | 'antiSend' | 'audit' | 'antiAudit' | 'retrieval' | 'quickAudit'

export interface BillButton {
  event: 'save' | ReviewEvent
  label: string
  disabled?: boolean
  /** Shown, but never to be used from here. */
  isLocked?: boolean
  /** Whether the button is the next step, if that doesn't follow from its event. */
  isNext?: boolean
  labelLang: string
  /** The text of the mask while it runs. */
  loadingLang: string
}

const buttons = {
  save: { event: 'save', label: '保存', disabled: true, labelLang: 'Save', loadingLang: 'Saving' },
  send: { event: 'send', label: '送审', disabled: false, labelLang: 'Send', loadingLang: 'SubmittingForReview' },
  antiSend: { event: 'antiSend', label: '反送审', disabled: false, labelLang: 'AntiSend', loadingLang: 'UnderReview1' },
  audit: { event: 'audit', label: '审核', disabled: false, labelLang: 'Audit', loadingLang: 'Underreview' },
  retrieval: { event: 'retrieval', label: '取回', labelLang: 'Retrieval', loadingLang: 'Retrieving' },
  antiAudit: {
    event: 'antiAudit',
    label: '反审核',
    disabled: false,
    labelLang: 'UnAudit',
    loadingLang: 'UnderDeApproval',
  },
} satisfies Record<string, BillButton>

const byStatus = new Map<unknown, (keyof typeof buttons)[]>([
  ['', ['save']],
  [0, ['save', 'send']],
  [3, ['save', 'send']],
  [1, ['antiSend', 'audit']],
  [2, ['audit', 'retrieval']],
  [4, ['antiAudit']],
])

/** The buttons of a bill in this status, anew for each caller. A status that is no number has none. */
export const SET_BUTTONS = (status: Status): BillButton[] =>
  (byStatus.get(status) ?? []).map((name) => ({ ...buttons[name] }))

/** On a saved bill everything but 保存 is enabled, on a changed one only 保存. Locked buttons stay disabled. */
export function SET_BTN_STATUS<K extends string = 'buttons'>(
  screen: Record<K, BillButton[]>,
  isSaved: boolean,
  list = 'buttons' as K,
) {
  for (const button of screen[list])
    button.disabled = !!button.isLocked || (button.label === '保存' ? isSaved : !isSaved)
}

/** The right that each action needs. Taking a bill back needs none. */
export const rightOf: Record<BillButton['event'], string | undefined> = {
  save: 'Update',
  send: 'Send',
  antiSend: 'AntiSend',
  audit: 'Audit',
  antiAudit: 'AntiAudit',
  quickAudit: 'Audit',
  retrieval: undefined,
}
