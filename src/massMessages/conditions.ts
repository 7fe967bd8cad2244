import type { Choice } from '@/guide'

export const noChoice = (): Choice => ({ quick: '', from: '', to: '' })
