import { pictureOf } from '../../world/goodsPictures'
import { paged, service, type Request } from '../../service'

const posts = ({ origin }: Request) => {
  const pictures = (count: number) =>
    Array.from({ length: count }, (_, index) => `${origin}/pictures/${pictureOf(1001 + index)}`)
  const words = [
    '冬日通勤一衣搞定：纯棉圆领上衣配宽松牛仔裤，轻松出片。今天到店试穿，还有小礼物等你来拿，数量有限，先到先得。周末两天，会员双倍积分。',
    '新色到店，欢迎来试',
    '这四件，最近问的人最多',
    '搭配灵感 No.5',
    '一件就够暖',
  ]
  return [1, 2, 4, 5, 3, 0, 0, 6].map((count, index) => {
    const type = count ? 1 : 3
    const text = words[index % words.length]
    return {
      id: index + 1,
      momentContentType: type,
      effectiveTime: new Date(Date.now() - index * 3 * 86_400_000).toISOString(),
      momentContent: JSON.stringify({
        momentContent1: text,
        momentContent2: text,
        momentContent3: text,
        dialogImageUrl: pictures(count),
        videoGroup: '',
        GraphicLink: {
          cover: pictures(1)[0],
          title: '秋冬穿搭手册',
          link: index === 5 ? `${origin}/sandbox/phone/?page=lookbook&from=guide` : 'javascript:alert(1)',
        },
      }),
    }
  })
}

const types = [
  { id: 1, craftTypeName: '上新' },
  { id: 2, craftTypeName: '节日问候' },
]
const phrase = (id: number, craftContent: string) => ({ id, craftContent })
const common = [
  phrase(1, '您好，您关注的新款到店了，方便时来试试。'),
  phrase(2, '祝您生日快乐！到店可以领取一份小礼物。'),
  phrase(3, '感谢您的光临，穿着有任何问题随时找我。'),
]
const phrases: Record<number, ReturnType<typeof phrase>[]> = {
  1: [
    '羊毛大衣',
    '羽绒服',
    '针织开衫',
    '阔腿裤',
    '羊绒围巾',
    '短靴',
    '西装外套',
    '半身裙',
    '衬衫',
    '风衣',
    '卫衣',
    '牛仔裤',
  ].map((name, index) => phrase(101 + index, `${name}新色到店，给您留了一件，周末来试试吗？`)),
  2: [phrase(201, '新年快乐！新的一年也请多多关照。'), phrase(202, '冬至安康，记得添衣。')],
}

export default service(['guider'], {
  GetEmployeeMoments: (request) => paged(posts(request), request.input),
  GetSpeechcrTypeList: () => types,
  GetSpeechcrLogList: () => common,
  GetSpeechcrList: ({ input }) => paged(phrases[Number(input.craftTypeId)] ?? [], input),
})
