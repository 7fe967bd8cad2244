import type { Choice } from '@/guider/messages'

export const noChoice = (): Choice => ({ quick: '', from: '', to: '' })
