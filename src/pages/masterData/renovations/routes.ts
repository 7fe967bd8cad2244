import { definePages } from '@/platform'
import type { PageMode, StageName } from './stages'

type Title = readonly [key: string, text: string]

const list = (title: Title, stage: StageName, moduleCode: string) => ({
  load: () => import('./RenovationList.vue'),
  props: { stage },
  style: { navigationBarTitleText: title },
  moduleCode,
})
const source = (title: Title, stage: StageName) => ({
  load: () => import('./RenovationList.vue'),
  props: { stage, isSource: true },
  style: { navigationBarTitleText: title },
})
const page = (title: Title, stage: StageName, mode: PageMode) => ({
  load: () => import('./DocumentPage.vue'),
  props: { stage, mode },
  style: { navigationBarTitleText: title },
})

export default definePages('pages/BasicData/BasicMoudle/goodsData/shopDecoration', {
  'apply/index': list(['renovationApplication', '装修申请'], 'apply', 'ShopDecorateApplyForm'),
  'apply/addApply': page(['newRenovationApplication', '新增装修申请'], 'apply', 'add'),
  'apply/editApply': page(['editRenovationApplication', '编辑装修申请'], 'apply', 'edit'),
  'apply/reviewApply': page(['renovationApplication', '装修申请'], 'apply', 'review'),
  'plan/index': list(['renovationPlan', '装修方案'], 'plan', 'ShopDecoratePlanForm'),
  'plan/addChoose': source(['chooseRenovationShop', '选择装修店铺'], 'plan'),
  'plan/addPlan': page(['newRenovationPlan', '新增装修方案'], 'plan', 'add'),
  'plan/editPlan': page(['editRenovationPlan', '编辑装修方案'], 'plan', 'edit'),
  'plan/reviewPlan': page(['renovationPlan', '装修方案'], 'plan', 'review'),
  'acceptance/index': list(['renovationAcceptance', '装修验收'], 'acceptance', 'ShopDecorateAcceptanceForm'),
  'acceptance/addChoose': source(['newRenovationAcceptance', '新增装修验收'], 'acceptance'),
  'acceptance/addAcceptance': page(['newRenovationAcceptance', '新增装修验收'], 'acceptance', 'add'),
  'acceptance/editAcceptance': page(['newRenovationAcceptance', '新增装修验收'], 'acceptance', 'edit'),
  'acceptance/reviewAcceptance': page(['renovationAcceptance', '装修验收'], 'acceptance', 'review'),
})
