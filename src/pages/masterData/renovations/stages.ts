import type { Text } from '@/api'
import { isWithMaker } from '@/bills/review'
import type { ChainDocument } from '@/chain'

/** A renovation is three documents: the application, the plan made of it, and the acceptance of the finished work. */
export type StageName = 'apply' | 'plan' | 'acceptance'

/** A place for photos. Where several have the same number, the group tells them apart. */
export interface PhotoCard {
  type: number
  /** The title, by which the example picture is found, too. */
  title: string
  titleLang: string
  group?: string
}

/** The checks before a document is saved or sent. Each stage lists them in its own order. */
export type Check = 'right' | 'saved' | 'area' | 'photo' | 'facade' | 'wall' | 'fields'

interface Stage {
  document: ChainDocument
  /** The address of these documents at the gateway, and the gateway's name for them. */
  path: string
  noun: string
  title: Text
  /** The title of the page for a new document. */
  newTitle: Text
  /** The field with the id of the previous stage's document, from which this one was created. */
  source?: 'reportId' | 'planId'
  checks: { save: Check[]; send: Check[] }
  unsaved: Text
  /** Whether a message confirms that a new document was sent; otherwise its page just closes. */
  tellsWhenSent: boolean
  cards: (isNew: boolean) => PhotoCard[]
  /**
   * The fields to send: those that are always sent, and those that only the page of a new document or of an existing document
   * sends.
   */
  fields: { shared: string[]; added: string[]; edited: string[] }
}

const common = [
  'ouId',
  'ouName',
  'shopId',
  'shopName',
  'billType',
  'renovationCauseName',
  'renovationPositionName',
  'adAreaId',
  'adAreaName',
  'shopAddress',
  'shopArea',
  'remark',
  'attachments',
]
const inGroup = (group: string, titles: Record<number, Text>): PhotoCard[] =>
  Object.entries(titles).map(([type, [titleLang, title]]) => ({ group, type: Number(type), title, titleLang }))

export const stages: Record<StageName, Stage> = {
  apply: {
    document: 'ShopDecorateApplyForm',
    path: '/shop/renovation',
    noun: 'Report',
    title: ['renovationApplication', '装修申请'],
    newTitle: ['newRenovationApplication', '新增装修申请'],
    checks: { save: ['right', 'area', 'photo', 'fields'], send: ['saved', 'photo', 'right', 'fields'] },
    unsaved: ['saveBeforeSending', '请先保存再送审'],
    tellsWhenSent: false,
    cards: () => [{ type: 1, title: '装修前店铺照片', titleLang: 'shopBefore' }],
    fields: {
      shared: [...common, 'billTypeName', 'renovationCause', 'positions', 'manager', 'phone', 'mobile'],
      added: [],
      edited: ['id'],
    },
  },
  plan: {
    document: 'ShopDecoratePlanForm',
    path: '/shop/renovation/plan',
    noun: 'Plan',
    title: ['renovationPlan', '装修方案'],
    newTitle: ['renovationPlanBill', '装修方案单'],
    source: 'reportId',
    checks: { save: ['right'], send: ['saved', 'right'] },
    unsaved: ['saveBeforeSending', '请先保存再送审'],
    tellsWhenSent: true,
    cards: () => [
      { type: 1, title: '店铺平面布局图', titleLang: 'floorPlan' },
      { type: 2, title: '店铺效果图', titleLang: 'howItWillLook' },
      { type: 3, title: '店铺施工图', titleLang: 'workingDrawing' },
    ],
    fields: {
      shared: common,
      added: ['reportId', 'decorationType'],
      edited: ['id', 'billTypeName', 'renovationPosition'],
    },
  },
  acceptance: {
    document: 'ShopDecorateAcceptanceForm',
    path: '/shop/renovation/acceptance',
    noun: 'Acceptance',
    title: ['renovationAcceptance', '装修验收'],
    newTitle: ['newRenovationAcceptance', '新增装修验收'],
    source: 'planId',
    checks: { save: ['right'], send: ['saved', 'facade', 'wall', 'right', 'fields'] },
    unsaved: ['saveThenSend', '请保存后再送审'],
    tellsWhenSent: false,
    cards: (isNew) => [
      ...inGroup('construction', {
        1: ['photosOfWork', '店铺施工照片'],
        2: ['photosOfMaterials', '定制材料照片'],
      }),
      // The example picture is found by the title, which differs between new and existing documents.
      ...inGroup('acceptance', {
        1: isNew ? ['signOnFront', '外面立招牌'] : ['signOnFront', '外立面招牌'],
        2: ['wallBehindTill', '店内收银台背景墙'],
        3: ['foodArea', '食品区'],
        4: ['careArea', '用品洗护区'],
        5: ['paperArea', '纸品区'],
        6: ['cottonArea', '棉品区'],
      }),
      ...inGroup('storeServiceItems', {
        1: ['swimmingArea', '游泳区'],
        2: ['massageArea', '小儿推拿区'],
        4: ['playArea', '儿童玩耍区'],
      }),
    ],
    fields: {
      shared: [...common, 'decorationType', 'startTime', 'shelfTime'],
      added: ['planId'],
      edited: ['renovationPosition'],
    },
  },
}

export const folder = '/pages/BasicData/BasicMoudle/goodsData/shopDecoration'
const pageNames = { apply: 'Apply', plan: 'Plan', acceptance: 'Acceptance' }
export type PageMode = 'add' | 'edit' | 'review'
export const routeOf = (stage: StageName, mode: PageMode) => `${folder}/${stage}/${mode}${pageNames[stage]}`

/**
 * Whether a document can be changed: it was never sent, or came back; or it is in effect, and nothing was made from it yet.
 */
export const isOpen = ({ status, businessStatus }: { status: number; businessStatus?: number }) =>
  isWithMaker(status) || (status === 4 && !businessStatus)

export const billTypes: { value: number; text: Text }[] = [
  { value: 1, text: ['newlyFitted', '新装'] },
  { value: 2, text: ['refurbished', '翻新'] },
]
export const billTypeText = (billType: unknown): Text =>
  billTypes.find(({ value }) => value === Number(billType))?.text ?? ['', '']
