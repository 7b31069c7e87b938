import { expect, it } from 'vitest'
import { cpuSample, hardwareInfo, memorySample } from './machine-figures'

const processor = (name: string) => ({ name })

it('describes the machine', () => {
  const names = ['A', 'A', 'B', 'A'].map(processor)
  const answer = { TotalOfPhysicsMemory: String(16 * 1024 ** 3), Devices: { Processor: names } }
  const info = hardwareInfo({ ...answer, Devices: { Processor: names, Display: [{ name: 'D', desc: '' }] } })
  expect(info).toMatchObject({ cpu: 'A', memory: '16G', display: 'D' })
  expect(JSON.parse(info.otherInfo).Processor).toEqual(['A', 'B', 'A'].map(processor))
  expect(hardwareInfo({ TotalOfPhysicsMemory: String(16 * 1024 ** 3 + 1) }).memory).toBe('17G')
  expect(hardwareInfo({})).toMatchObject({ cpu: '', memory: '0G', display: '' })
})

it('adds up the processes of the program', () => {
  const children = [
    { VMTotal: '1048576', VMPrivate: '1' },
    { VMTotal: '1', VMPrivate: '1048576' },
  ]
  expect(
    memorySample({
      MainProcessVMTotal: '1048576',
      MainProcessVMPrivate: '0',
      SubProcess: children,
      PhysUsage: '41',
    }),
  ).toMatchObject({ kivo_mem1: 3, kivo_mem: 2, mem: 41 })
  expect(cpuSample({ KivoUsage: [{ main: '1.5' }, { sub: '2' }], TotalUsage: '12.5' })).toMatchObject({
    kivo_cpu: 3.5,
    cpu: 12.5,
  })
})
