import { expect, test } from 'vitest'
import { dialogs, openDialogs } from './dialogs'

test("a question that is already open isn't asked again, and only its first caller gets the answer", async () => {
  const answers = [dialogs.confirm('提交？'), dialogs.confirm('提交？'), dialogs.confirm('删除？')]
  expect(openDialogs.map(({ content }) => content)).toEqual(['提交？', '删除？'])
  for (const dialog of [...openDialogs]) dialog.answer(true)
  expect(await Promise.all(answers)).toEqual([true, false, true])
})
