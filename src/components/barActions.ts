import type { IconName } from './AppIcon.vue'

export interface OwnAction {
  key: string
  text: string
  icon?: IconName
  disabled?: boolean
}

/** An action at the right of the bar: the name of a usual action, or an action that the page defines. */
export type BarAction = keyof typeof usualActions | OwnAction

export interface BarProps {
  title?: string
  /** Placed beside the back arrow. */
  leftText?: string
  /** A tap emits `clickRightAction` with its key. An edit switch is `[editing ? 'done' : 'edit']`. */
  rightActions?: BarAction[]
  /** The text pack with the names of the usual actions. */
  languageKey?: string
}

export const usualActions = {
  filter: { languageKey: 'screen', text: '筛选', icon: 'filter' },
  edit: { languageKey: 'edit', text: '编辑', icon: 'edit' },
  done: { languageKey: 'accomplish', text: '完成', icon: undefined },
  calendar: { languageKey: 'date', text: '日期', icon: 'calendar' },
} satisfies Record<string, { languageKey: string; text: string; icon?: IconName }>
