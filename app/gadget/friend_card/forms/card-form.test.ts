import { expect, it } from 'vitest'
import { CARD_RULES } from '../card-rules'
import { firstForm, openingForm, templateChanges, templateForm } from './card-form'

it('begins a first opening with everything on, at the usual price', () => {
  const form = openingForm({ open: 0 })
  expect(CARD_RULES.every((key) => form[key])).toBe(true)
  expect(form).toMatchObject({
    exchangeWechatBell: 59_000,
    squarePairIntention: 1,
    enabledGuide: true,
    enabledGuideToUploadFigureAlbum: true,
    enabledLimitedChat: true,
    proprietaryInformation: false,
    proprietaryInformationTitle: '认证信息',
  })
})

it('opens a closed system again with what it had', () => {
  const rule = { id: 'a', question: '几点睡？', description: '', required: false }
  const form = openingForm({
    open: 0,
    hobby: 1,
    gender: 0,
    exchangeWechatBell: 12_300,
    squarePairIntention: 2,
    customIntroJson: [rule],
    popularizeAttr: { enabledGuide: 1 },
    proprietaryInformation: 1,
    proprietaryInformationTitle: '学历',
  })
  expect(CARD_RULES.filter((key) => form[key])).toEqual(['realPic', 'gender', 'wechat', 'hobby'])
  expect(form).toMatchObject({
    exchangeWechatBell: 12_300,
    squarePairIntention: 1,
    customIntroJson: [rule],
    enabledGuide: 1,
    enabledLimitedChat: false,
    proprietaryInformation: true,
    proprietaryInformationTitle: '认证信息',
  })
  // What the template doesn't ask for can't be asked for at first.
  expect(Object.entries(firstForm(form)).filter(([, isOn]) => isOn)).toEqual([
    ['realPic', true],
    ['gender', true],
    ['wechat', true],
  ])
})

it('saves of a template what was changed, and the texts that it lacks by now', () => {
  const stored = {
    open: 1,
    hobby: 1,
    job: 0,
    customIntroJson: null,
    proprietaryInformationTitle: '学历',
  } as const
  const edited = { ...templateForm(stored), hobby: false }
  const proprietaryInformationDescription = edited.proprietaryInformationDescription
  const expected = { hobby: false, proprietaryInformationDescription }
  expect(templateChanges(stored, edited, stored)).toEqual(expected)
  const [rule, other] = ['a', 'b'].map((id) => ({
    id,
    question: '几点睡？',
    description: '',
    required: false,
  }))
  edited.customIntroJson.push(rule!)
  // Another manager has added a question and the text.
  const now = { ...stored, customIntroJson: [other!], proprietaryInformationDescription: '毕业证' }
  expect(templateChanges(stored, edited, now)).toEqual({ hobby: false, customIntroJson: [rule, other] })
})
