import { reactive, toRaw, type Ref } from 'vue'
import { useTexts } from '@/api'
import { rebaseChanges, isSame, resolve, useTyped } from '@/changes'
import { DEEP_CLONE, patch } from '@/common'
import { toast } from '@/platform'
import { parseScript, runProgram } from './interpreter'
import {
  asItems,
  chosenIn,
  faultOf,
  valuesFor,
  type Chosen,
  type ParamItem,
  type Payload,
  type Rule,
  type StoredValue,
} from './items'

type Event = NonNullable<Payload['listener']>[number]['event']

/**
 * A form that is built from a setting's parameters, whose scripts may fill, change and hide the fields below a choice. `whose`
 * identifies the shop or organisation for which the form is open.
 */
export function useParamForm<W>(isOpen: Ref<boolean>, whose: () => W) {
  const t = useTexts('HomePageAPP')
  const state = reactive({
    param: [] as ParamItem[],
    /** By widget: what is shown, and what is stored. */
    form: {} as Record<string, unknown>,
    realForm: {} as Record<string, unknown>,
    rules: {} as Record<string, Rule[]>,
    faults: {} as Record<string, string | undefined>,
    /** The server's names for the parameters. */
    names: {} as Record<number, string | undefined>,
    /** Data that scripts may read. */
    modalItem: {} as object,
    routeData: {} as object,
  })
  const nameOf = ({ paraId, parameter, payload }: ParamItem) =>
    state.names[paraId] ?? String(parameter.paraName ?? payload.widgetName)
  /** What was chosen when the form was opened. */
  let chosenBefore: Chosen = {}
  /** What was chosen at the last save: without an answer some of it may have been saved. */
  let chosenAtSave: Chosen | undefined
  const chosenNow = () => chosenIn(state.param, state.form)
  function fieldsOf(items: ParamItem[], storedValues?: StoredValue[]) {
    const param = asItems(items, storedValues)
    const storedByWidget = (field: 'showValue' | 'paraValue') =>
      Object.fromEntries(
        param.map(({ paraId, payload }) => [
          payload.widgetName,
          storedValues?.find((value) => value.paraId === paraId)?.[field] ?? '',
        ]),
      )
    return { param, form: storedByWidget('showValue'), realForm: storedByWidget('paraValue') }
  }

  /** Runs scripts one after the other, each on a copy, so that a failing one changes nothing. */
  let running: Promise<void> = Promise.resolve()
  let latestOpeningNo = 0
  async function runOne(item: ParamItem, content: string, names: object) {
    const openingNo = latestOpeningNo
    try {
      const program = await parseScript(content)
      // Another shop may be open by now.
      if (openingNo !== latestOpeningNo) return
      const { form, realForm, param, rules } = DEEP_CLONE(toRaw(state)) as typeof state
      const readOnlyData = { modalItem: DEEP_CLONE(state.modalItem), routeData: DEEP_CLONE(state.routeData) }
      // Changes that a script makes in its own item belong to the form.
      const itemCopy = param.find(({ paraId }) => paraId === item.paraId)
      runProgram(
        program,
        { that: { form, realForm, param, rules, ...readOnlyData }, item: itemCopy, ...names },
        new Set(Object.values(readOnlyData)),
      )
      patch(state, { form, realForm, param, rules })
    } catch (error) {
      console.error('parameter script:', (error as Error).message)
      toast(t('scriptFailed', '“{0}”的联动没有执行，请自行检查相关内容', nameOf(item)))
    }
  }
  function emit(event: Event, items: ParamItem[], names: (entry: object) => object) {
    for (const item of items) {
      for (const entry of item.payload.listener ?? []) {
        if (entry.event === event) running = running.then(() => runOne(item, entry.content, names({ ...entry })))
      }
    }
    return running
  }
  const itemsNamed = (name: string) => state.param.filter(({ payload }) => payload.widgetName === name)

  function evalChange(name: string, type: 'onChange' | 'onBlur') {
    return emit(type === 'onChange' ? 'statechange' : 'stopedit', itemsNamed(name), (entry) => ({
      item: entry,
      name,
      widget: name,
      type,
    }))
  }

  function setFormRules({ payload: { widgetName, rules, invisible } }: ParamItem) {
    if (rules && invisible) state.rules[widgetName] = rules
  }
  const tickOne = () => t('tickOne', '至少勾选一项')
  /** Each tick is saved by a separate request, and none removes the last one. */
  const isEmptied = (item: ParamItem) =>
    item.payload.widget === 'comboCheckBox' && !chosenNow()[item.paraId].length && !!chosenBefore[item.paraId]?.length
  function validate() {
    state.param.forEach(setFormRules)
    state.faults = Object.fromEntries(
      state.param.map((item) => {
        const { widgetName } = item.payload
        const fault = isEmptied(item) ? tickOne() : faultOf(state.form[widgetName], state.rules[widgetName])
        return [widgetName, fault]
      }),
    )
    return Object.values(state.faults).every((fault) => !fault)
  }

  /** The changed values, in the format of the save. */
  const changesOf = (now: Chosen, before: Chosen) =>
    state.param
      .filter(({ paraId }) => !isSame(now[paraId], before[paraId]))
      .map((item) => ({ item, values: valuesFor(item, now[item.paraId]) }))
  const unsavedChanges = () => changesOf(chosenNow(), chosenBefore)

  const typed = useTyped({
    about: 'address',
    held() {
      const { param, form, realForm } = state
      return isOpen.value && unsavedChanges().length
        ? { whose: whose(), fields: { param, form, realForm }, shown: chosenBefore }
        : undefined
    },
  })

  return {
    state,
    validate,
    nameOf,
    unsavedChanges,
    mayClose: typed.mayReplace,
    /** After a reload, opens the last form again with the typed values. */
    async resume(reopen: (whose: W) => Promise<unknown>) {
      const entries = await typed.resume()
      if (!entries) return
      await reopen(entries.whose)
      patch(state, entries.fields)
      // Missing if an older app has stored the form.
      chosenBefore = entries.shown ?? chosenBefore
    },

    /**
     * The changes to send, compared with the values that are stored now. A colleague's ticks stay. If both users have changed
     * the same field, this user chooses. Returns nothing if the user goes back.
     */
    async over(storedValues: StoredValue[]) {
      const { param, form } = fieldsOf(state.param, storedValues)
      const storedChoices = chosenIn(param, form)
      let typedChoices = chosenNow()
      if (chosenAtSave)
        ({ shown: chosenBefore, typed: typedChoices } = rebaseChanges(
          chosenBefore,
          chosenAtSave,
          typedChoices,
          storedChoices,
        ))
      // Ticks can't conflict: each is stored separately.
      const factsOf = (choices: Chosen) =>
        state.param.map((item) => ({
          key: String(item.paraId),
          label: nameOf(item),
          text: String(choices[item.paraId]),
        }))
      const merged = await resolve({
        shown: chosenBefore,
        typed: typedChoices,
        now: storedChoices,
        together: [],
        factsOf,
        t,
      })
      const changes = merged && changesOf(merged, storedChoices)
      if (changes?.some(({ item, values }) => item.payload.widget === 'comboCheckBox' && !values.length))
        return void toast(tickOne())
      if (merged) chosenAtSave = typedChoices
      return changes
    },

    /** Begins with the stored values, or empty; `modalItem` is the shop, if there is one. */
    async open(
      items: ParamItem[],
      storedValues: StoredValue[] | undefined,
      {
        names = [],
        modalItem = {},
        routeData = {},
      }: { names?: { paraId: number; paraName?: string }[]; modalItem?: object; routeData?: object } = {},
    ) {
      latestOpeningNo++
      patch(state, {
        ...fieldsOf(DEEP_CLONE(items), storedValues),
        rules: {},
        faults: {},
        modalItem,
        routeData,
        names: Object.fromEntries(names.map(({ paraId, paraName }) => [paraId, paraName])),
      })
      chosenBefore = chosenNow()
      chosenAtSave = undefined
      if (storedValues) await emit('afterinit', state.param, (ite) => ({ ite }))
    },

    choose(name: string, label: string) {
      const option = itemsNamed(name)[0].payload.list.find((one) => one.label === label)
      state.form[name] = label
      state.realForm[name] = option?.value ?? ''
      state.faults[name] = undefined
      return evalChange(name, 'onChange')
    },
    tick(name: string, value: string | number, checked: boolean) {
      const { list } = itemsNamed(name)[0].payload
      for (const option of list) if (option.value === value) option.checked = checked
      state.form[name] = list.filter((option) => option.checked).map(({ label }) => label)
      state.faults[name] = undefined
      return evalChange(name, 'onChange')
    },
    blurText(name: string) {
      validate()
      return evalChange(name, 'onBlur')
    },
    /** Scripts that the last tap has started must finish first. */
    settled: () => running,
  }
}

export type ParamForm = Omit<ReturnType<typeof useParamForm>, 'resume'>
