/*
 * Registers the pages of shop renovation for its three stages. Two components serve them all: the
 * list, which also shows the sources for a new document, and the document page, which gets stage
 * and mode as props. The keys are the addresses that the list opens, so renaming one means
 * changing the side that builds the address too.
 */
import { definePages } from '@/platform'
import type { PageMode, StageName } from './stages'

const list = (title: string, stage: StageName, moduleCode: string) => ({
  load: () => import('./RenovationList.vue'),
  props: { stage },
  style: { navigationBarTitleText: title },
  moduleCode,
})
/**
 * Same component as the stage's list; `isSource` tells it to offer documents to choose from. It
 * carries no module code.
 */
const source = (title: string, stage: StageName) => ({
  load: () => import('./RenovationList.vue'),
  props: { stage, isSource: true },
  style: { navigationBarTitleText: title },
})
const page = (title: string, stage: StageName, mode: PageMode) => ({
  load: () => import('./DocumentPage.vue'),
  props: { stage, mode },
  style: { navigationBarTitleText: title },
})

export default definePages('pages/BasicData/BasicMoudle/goodsData/shopDecoration', {
  'apply/index': list('装修申请', 'apply', 'ShopDecorateApplyForm'),
  'apply/addApply': page('新增装修申请', 'apply', 'add'),
  'apply/editApply': page('编辑装修申请', 'apply', 'edit'),
  'apply/reviewApply': page('装修申请', 'apply', 'review'),
  'plan/index': list('装修方案', 'plan', 'ShopDecoratePlanForm'),
  'plan/addChoose': source('选择装修店铺', 'plan'),
  'plan/addPlan': page('新增装修方案', 'plan', 'add'),
  'plan/editPlan': page('编辑装修方案', 'plan', 'edit'),
  'plan/reviewPlan': page('装修方案', 'plan', 'review'),
  'acceptance/index': list('装修验收', 'acceptance', 'ShopDecorateAcceptanceForm'),
  'acceptance/addChoose': source('新增装修验收', 'acceptance'),
  'acceptance/addAcceptance': page('新增装修验收', 'acceptance', 'add'),
  'acceptance/editAcceptance': page('新增装修验收', 'acceptance', 'edit'),
  'acceptance/reviewAcceptance': page('装修验收', 'acceptance', 'review'),
})
