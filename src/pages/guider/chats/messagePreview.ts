import type { Translate } from '@/api'
import { readContent } from './messages'

/** A message in one line, as the list of conversations shows it. */
export function inWords(stored: string, t: Translate) {
  const { kind, content } = readContent(stored)
  if (kind === 'img') return t('aPicture', '[图片]')
  if (kind === 'text') return content
  const { textContent } = new DOMParser().parseFromString(content.replaceAll('<', ' <'), 'text/html').body
  return `${t('aCard', '[卡片]')} ${(textContent ?? '').replace(/\s+/g, ' ').trim()}`
}
