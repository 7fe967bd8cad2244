import { boxLines, confirmWave, findWave, openBox, receiveBox, receivePiece, waveBills, waveView } from '../../bills/wave'
import { paged, refuse, service } from '../../service'

export default service({
  BoxListByWaveNo: ({ input, world }) => waveView(findWave(world, input.waveNo)),
  MoveOutListByWaveNo: ({ input, world }) => ({ list: paged(waveBills(world, findWave(world, input.waveNo)), input) }),
  BoxDtlListByWaveNo({ input, world }) {
    const box = findWave(world, input.id).boxes.find(({ boxCode }) => boxCode === input.boxCode) ?? refuse('箱号不存在')
    return { list: paged(boxLines(world, box), input) }
  },
  CheckReceiptInspection: ({ input, world }) => receivePiece(world, openBox(world, input), input),
  QuickDelivery: ({ input, world }) => receiveBox(openBox(world, input)),
  ConfirmDelivery: ({ input, world }) => confirmWave(world, findWave(world, input.id)),
})
