import { call, type Text, type Translate } from '@/api'
import { orNothing, type Fact } from '@/changes'
import { dateText } from '@/common'
import type { StoredFile } from '@/files'
import type { RecordRow } from '@/records'
import { assumed } from '@/storeTerminal'

const service = 'StoreDecorationReqOrder'
const path = (method: string) => `${service}/${method}`
export const post = <T = unknown>(method: string, body: object) => call.post<T>('storeterminal', path(method), body)

/** The stages: the files are filled in and checked, the store is designed, and its props are listed. */
export const stages = { content: 1, design: 2, details: 3 } as const
/** The states of a version. */
export const designStates = { passed: assumed.designPassed, rejected: 3 }
export const contentStates = { passed: 1, rejected: 2 }
export const fileGroups = [0, 1, 2, 3]
export const mostFiles = 12

export interface Question {
  id?: number
  title?: string
  type: string
  options?: string[] | null
  optionsData: { label: number; name: string; value?: boolean }[]
  /** The answer: a list where several can be chosen, otherwise a text. Days are written with slashes. */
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
  propMatReqId?: number
  fileType: number
  remark?: string
}
export interface Design {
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

/** The chain's present questions; empty without a questionnaire. */
async function loadQuestions() {
  const { items } = await call.get<{ items: { questionnaireContents?: Question[] }[] | null }>(
    'basicPort',
    'Questionnaire/GetAll',
    { QuestionnaireName: '开店申请单问卷', IsTemplate: false, SkipCount: 0, MaxResultCount: 10 },
  )
  return items?.[0]?.questionnaireContents?.map(prepared)
}

function answeredQuestions({ formContent }: Submission) {
  try {
    const questions = JSON.parse(formContent) as Question[]
    return Array.isArray(questions) && questions.length ? questions : undefined
  } catch {
    return undefined
  }
}

/** The stored answers; a request without any begins with the present questions. */
export async function loadSubmission(id: number) {
  const stored = await call.get<Submission | null>('storeterminal', path('GetReqSubmit'), { propMatReqId: id })
  const form = { propMatReqId: id, marketingManager: '', consigneePhone: '', formContent: '', ...stored }
  return { form, isStored: !!stored, questions: (stored && answeredQuestions(stored)) || (await loadQuestions()) }
}

/** The answers as one record, in which each has a field of its own, so that two people can change different ones. */
export type Content = Submission & Record<string, unknown>
/** One of these fields is assumed to contain a question's text. They are tried in turn. */
const wordFields = ['title', 'questionTitle', 'questionName', 'questionContent', 'subject', 'name', 'content']
export function nameOf(question: Question, index: number) {
  const fields: Record<string, unknown> = { ...question }
  return String(wordFields.map((field) => fields[field]).find(Boolean) ?? index + 1)
}
/** The field for an answer. It names the question, since another questionnaire has others at the same positions. */
export const fieldOf = (question: Question, index: number) => `answer ${index} ${nameOf(question, index)}`

export const contentOf = (form: Submission, questions: Question[] = []): Content => ({
  ...form,
  ...Object.fromEntries(questions.map((question, index) => [fieldOf(question, index), question.checkValue])),
})
export function submissionOf(content: Content, questions: Question[]): Submission {
  const submissionFields = Object.entries(content).filter(([field]) => !field.startsWith('answer '))
  const answers = questions.map((question, index) => ({
    ...question,
    checkValue: content[fieldOf(question, index)] ?? question.checkValue,
  }))
  return { ...(Object.fromEntries(submissionFields) as unknown as Submission), formContent: JSON.stringify(answers) }
}
export const contentRows = (questions: Question[]): RecordRow<Content>[] => [
  { kind: 'text', label: ['marketingManager', '市场负责人'], field: 'marketingManager' },
  { kind: 'text', label: ['phoneOfManager', '联系电话'], field: 'consigneePhone', type: 'tel' },
  ...questions.map((question, index): RecordRow<Content> => {
    const field = fieldOf(question, index)
    const label: Text = [`question.${index}`, nameOf(question, index)]
    return { kind: 'own', label, field, textOf: (content) => [content[field] ?? ''].flat().join('、') }
  }),
]

export const paperFacts = (papers: Paper[], t: Translate): Fact[] =>
  papers.map(({ id, fileType, fileName, remark }) => ({
    key: String(id),
    label: t('papersOf', '附件 {0}', fileType + 1),
    text: [fileName, remark].filter(Boolean).join(' '),
  }))
export const designName = ({ versionName, version }: Design) => versionName ?? `v${version}.0`
export const designState = ({ status }: Design, t: Translate) =>
  status === designStates.passed
    ? t('94Passed', '已通过')
    : status === designStates.rejected
      ? t('Rejected', '已驳回')
      : t('waitsForReview', '待审核')
export const keyOfDesign = ({ version, versionSeq }: Design) => `${version}.${versionSeq}`
export const designFacts = (designs: Design[], t: Translate): Fact[] =>
  designs.map((design) => ({
    key: keyOfDesign(design),
    label: designName(design),
    text: [designState(design, t), design.remark, design.rejectionReason].filter(Boolean).join(' '),
  }))

export const loadPapers = async (id: number) =>
  (await call.get<Paper[] | null>('storeterminal', path('GetReqContent'), { propMatReqId: id })) ?? []
export const loadDesigns = async (id: number) =>
  (await orNothing(call.get<Design[] | null>('storeterminal', path('GetReqDesign'), { propMatReqId: id }))) ?? []
export const slashes = (day: string) => (day ? dateText(day, 'Y/m/d') : '')
