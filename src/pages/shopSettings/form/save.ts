import { call, forgetSystemParams, ServerError, settings, useTexts } from '@/api'
import { mayBeDone } from '@/changes'
import type { ParamItem } from './items'

const methods = ['get', 'post', 'put', 'delete'] as const

/** Saves a parameter at its own address, which is always in the chain's production installation. */
export async function saveParameter(path: string, access: ParamItem['access'], method: string, body: unknown) {
  const name = methods.find((one) => one === method.toLowerCase())
  const root = new URL(`${settings.chainGateway}/prod/`).href
  // The path may begin with the installation.
  const address = new URL(root + `${access ?? ''}${path}`.replace(/^\/?(prod\/)?/, '')).href
  if (!name || !address.startsWith(root))
    throw new ServerError(useTexts('HomePageAPP')('wrongSaveAddress', '参数的保存地址不正确，请联系管理员'))
  await call[name](address as `http${string}`, '', body as object)
}

export interface Save {
  /** The name of this save in an error message. */
  name: string
  run: () => Promise<unknown>
}

/** Sends all requests and waits for them. Returns those that were refused or got no answer, each with its reason. */
export async function saveAll(saves: Save[]) {
  const answers = await Promise.allSettled(saves.map(({ run }) => run()))
  forgetSystemParams()
  return answers.flatMap((answer, index) =>
    answer.status === 'rejected'
      ? [
          `${saves[index].name}：${mayBeDone(answer.reason) ? useTexts('HomePageAPP')('perhapsSaved', '没有收到结果，请检查是否已保存') : (answer.reason as Error).message}`,
        ]
      : [],
  )
}

export const bodyOf = (item: ParamItem, value: object, place: { ouId: number; shopId?: number }) => ({
  ...item.parameter,
  ...place,
  ...value,
})
