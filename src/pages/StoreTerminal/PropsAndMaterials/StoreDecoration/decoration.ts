import { call } from '@/api'
import { dateText } from '@/common'
import type { StoredFile } from '@/files'
import { assumed } from '@/storeTerminal'

const service = 'StoreDecorationReqOrder'
const path = (method: string) => `${service}/${method}`
export const post = <T = unknown>(method: string, body: object) => call.post<T>('storeterminal', path(method), body)

/** Its papers are filled in and checked, it is designed, and its props are listed. */
export const stages = { content: 1, design: 2, details: 3 } as const
/** What becomes of a version. */
export const designStates = { passed: assumed.designPassed, rejected: 3 }
export const contentStates = { passed: 1, rejected: 2 }
export const fileGroups = [0, 1, 2, 3]
export const mostFiles = 12

export interface Question {
  id?: number
  title?: string
  questionName?: string
  type: string
  options?: string[] | null
  optionsData: { label: number; name: string; value?: boolean }[]
  /** Several answers as a list, one as a text; a day with slashes. */
  checkValue: string | string[]
}
export interface Submission {
  propMatReqId: number
  marketingManager: string
  consigneePhone: string
  /** The questions with their answers. */
  formContent: string
}
export interface Paper extends StoredFile {
  fileType: number
  remark?: string
}
export interface Design {
  id: number
  version: number
  versionSeq: number
  versionName?: string
  status: number
  rejectionReason?: string
  remark?: string
  createdTime?: string
}

function prepared(question: Question): Question {
  const isSeveral = question.type === 'checkbox'
  return {
    ...question,
    optionsData: (question.options ?? []).map((name, index) => ({
      label: index + 1,
      name,
      ...(isSeveral && { value: false }),
    })),
    checkValue: isSeveral ? [] : '',
  }
}

/** The questions that the chain asks now; none where it has no questionnaire. */
async function template() {
  const { items } = await call.get<{ items: { questionnaireContents?: Question[] }[] | null }>(
    'basicPort',
    'Questionnaire/GetAll',
    { QuestionnaireName: '开店申请单问卷', IsTemplate: false, SkipCount: 0, MaxResultCount: 10 },
  )
  return items?.[0]?.questionnaireContents?.map(prepared)
}

function answered({ formContent }: Submission) {
  try {
    const questions = JSON.parse(formContent) as Question[]
    return Array.isArray(questions) && questions.length ? questions : undefined
  } catch {
    return undefined
  }
}

/** What was answered; a request without answers begins with the questions of now. */
export async function loadSubmission(id: number) {
  const stored = await call.get<Submission | null>('storeterminal', path('GetReqSubmit'), { propMatReqId: id })
  const form = { propMatReqId: id, marketingManager: '', consigneePhone: '', formContent: '', ...stored }
  return { form, isStored: !!stored, questions: (stored && answered(stored)) || (await template()) }
}
/** What one has answered, over what colleagues have answered since he began: each question is somebody's by itself. */
export const answersOver = (base: Question[], mine: Question[], now: Question[]) =>
  mine.map((question, index) => {
    const [before, there] = [base, now].map((questions) => questions[index])
    const isTheirs =
      !!there &&
      there.title === question.title &&
      there.questionName === question.questionName &&
      JSON.stringify(question.checkValue) === JSON.stringify(before?.checkValue)
    return isTheirs ? { ...question, checkValue: there.checkValue } : question
  })

export const loadPapers = async (id: number) =>
  (await call.get<Paper[] | null>('storeterminal', path('GetReqContent'), { propMatReqId: id })) ?? []
export const loadDesigns = async (id: number) =>
  (await call.get<Design[] | null>('storeterminal', path('GetReqDesign'), { propMatReqId: id })) ?? []
export const slashes = (day: string) => (day ? dateText(day, 'Y/m/d') : '')
