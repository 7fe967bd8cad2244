import type { Choice } from '@/guider'

export const noChoice = (): Choice => ({ quick: '', from: '', to: '' })
