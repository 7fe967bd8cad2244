import { answerWith } from '@/platform/worker'
import { writeLines } from './stockLines'

answerWith(writeLines)
