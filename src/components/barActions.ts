import type { IconName } from './AppIcon.vue'

export interface OwnAction {
  key: string
  text: string
  icon?: IconName
  disabled?: boolean
}

/** What a bar offers at its right: one of the usual actions by name, or one of the page's own. */
export type BarAction = keyof typeof usualActions | OwnAction

export interface BarProps {
  title?: string
  /** Stands beside the back arrow and belongs to it. */
  leftText?: string
  /** A tap on one raises `clickRightAction` with its key. An edit switch is `[editing ? 'done' : 'edit']`. */
  rightActions?: BarAction[]
  /** The language pack that names the usual actions. */
  languageKey?: string
}

export const usualActions = {
  filter: { languageKey: 'screen', text: '筛选', icon: 'filter' },
  edit: { languageKey: 'edit', text: '编辑', icon: 'edit' },
  done: { languageKey: 'accomplish', text: '完成', icon: undefined },
  calendar: { languageKey: 'date', text: '日期', icon: 'calendar' },
} satisfies Record<string, { languageKey: string; text: string; icon?: IconName }>
