import { isWithMaker } from '@/bills/review'
import { chainDocuments, withId } from '@/chain'
import { pageAddress } from '@/platform'
import { contextOf, detailOf, type Renovation } from './renovation'
import { routeOf, type StageName } from './stages'

/** The ids of the other documents of the same renovation; 0 where a document doesn't exist. */
export type Links = Partial<Record<StageName, number>>

const idOf = async (from: 'apply' | 'plan', id: number) =>
  Number(
    (from === 'apply'
      ? await chainDocuments('ShopDecorateApplyForm').get(withId('/shop/renovation/plan/getPlanIdByReportId', id))
      : await chainDocuments('ShopDecoratePlanForm').get(
          withId('/shop/renovation/acceptance/getAcceptanceIdByPlanId', id),
        )
    ).data,
  )

export async function linksOf(stage: StageName, { id, reportId, planId }: Renovation): Promise<Links> {
  if (stage === 'apply') {
    const plan = await idOf('apply', id)
    return { plan, acceptance: plan ? await idOf('plan', plan) : 0 }
  }
  if (stage === 'plan') return { apply: reportId, acceptance: await idOf('plan', id) }
  return { plan: planId, apply: planId ? ((await detailOf('plan', planId)).reportId ?? 0) : 0 }
}

/** The address of a linked document. The next stage's document opens on its edit page while it still has to be worked on. */
export async function linkedAddress(from: StageName, to: StageName, id: number, record: Renovation) {
  const isNext = (from === 'apply' && to === 'plan') || (from === 'plan' && to === 'acceptance')
  const isWaiting = isNext && isWithMaker(Number((await detailOf(to, id)).status))
  return pageAddress(routeOf(to, isWaiting ? 'edit' : 'review'), { id, shop: contextOf(record) })
}
