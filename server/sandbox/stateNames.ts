/** What the states of records are called in English. The app shows most of these words as they come. */
const english: Record<string, string> = {
  未送审: 'Not submitted',
  已送审: 'Submitted',
  已审核: 'Approved',
  已退审: 'Returned',
  已生效: 'In effect',
  已作废: 'Void',
  已终止: 'Ended',
  未调出: 'Not sent',
  已调出: 'Sent',
  已调入: 'Received',
  待备货: 'To be prepared',
  已确认: 'Confirmed',
  等待机器人: 'Waiting for a robot',
  配送中: 'On its way',
  异常: 'In trouble',
  人工配送中: 'Being brought by hand',
  已完成: 'Completed',
  已取消: 'Cancelled',
}

/** An answer with the names of its states in English. */
export const withEnglishStates = (answer: unknown): unknown =>
  JSON.parse(JSON.stringify(answer), (name, value) =>
    /(status|state)Name$/i.test(name) ? (english[value] ?? value) : value,
  )
